import { settings } from '../../settings/settings';
import type { PollTO } from './records';

/** Returns the address of the poll's picture, or undefined if the poll has only the default picture. */
export const getPollPictureAddress = ({ headlineImageTOMedium: address }: PollTO): string | undefined =>
  address === settings.defaultPollPictureUrl ? undefined : address;
