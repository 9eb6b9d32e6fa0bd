import { striptags } from '../../shared/text/safe-html';

/** The words of a message in one line. */
export const plainText = (content: string | undefined): string =>
  striptags((content ?? '').replace(/<br\s*\/?>|\n/g, ' '))
    .replace(/\s+/g, ' ')
    .trim();
