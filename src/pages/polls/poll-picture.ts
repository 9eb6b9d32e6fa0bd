import { settings } from '../../settings/settings';
import type { PollTO } from './records';

/** The poll's own picture; the one that all others bear says nothing. */
export const pollPicture = ({ headlineImageTOMedium: address }: PollTO): string | undefined =>
  address === settings.defaultPollPictureUrl ? undefined : address;
