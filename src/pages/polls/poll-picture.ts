import { settings } from '../../settings/settings';
import type { PollTO } from './records';

/** Returns the poll's picture, or nothing if it only has the default picture that all polls share. */
export const getPollPicture = ({ headlineImageTOMedium: address }: PollTO): string | undefined =>
  address === settings.defaultPollPictureUrl ? undefined : address;
