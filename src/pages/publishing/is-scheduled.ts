import dayjs from 'dayjs';

/** True if the publication date is in the future. Until then, the server leaves the publication out of its lists. */
export const isScheduled = (publishDate: string): boolean => dayjs(publishDate).isAfter();
