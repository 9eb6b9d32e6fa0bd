import dayjs from 'dayjs';
import localizedFormat from 'dayjs/plugin/localizedFormat';
import type { AuditPointTO } from './records';

dayjs.extend(localizedFormat);

/** The one line of a chart of readings. */
export const getAuditData = (points: readonly AuditPointTO[]) => [
  { data: points.map(({ count }) => count), label: 'Leituras' },
];

/** The days of a chart of readings, in the app's language. */
export const getAuditLabels = (points: readonly AuditPointTO[]): string[] =>
  points.map(({ date }) => dayjs(date).format('LL'));
