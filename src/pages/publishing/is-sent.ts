import dayjs from 'dayjs';

/** Whether a publication in the server's list is the one that was sent from here. */
export const isSent = (
  listed: { title?: string; date?: string },
  { title, publishDate }: { title: string; publishDate: string },
): boolean => listed.title === title && !dayjs(listed.date).isBefore(publishDate, 'second');
