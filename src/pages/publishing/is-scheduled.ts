import dayjs from 'dayjs';

/** Whether it appears later: until then no list has it. */
export const isScheduled = (publishDate: string): boolean => dayjs(publishDate).isAfter();
