import dayjs from 'dayjs';

/**
 * True if the article or post will be published in the future. The server doesn't list the publication before that
 * date.
 */
export const isPublishDateInFuture = (publishDate: string): boolean => dayjs(publishDate).isAfter();
