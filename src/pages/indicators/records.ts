/** A subject of the company's data warehouse. */
export interface DatamartTO {
  id: number;
  title?: string;
  description?: string;
  countDashIndicator?: number;
}

export interface DashIndicatorTO {
  id: number;
  title?: string;
  /** Its figures of a year, if there are any. */
  dimension?: { labels?: string[]; values?: number[] } | null;
}

/** One series of an indicator. */
export interface DashDimensionTO {
  dimension?: string;
  labels?: string[];
  values?: number[];
}

/** The figures behind an indicator. Rows are as long as they are, whatever the columns. */
export interface IndicatorAnalyticTO {
  listDashDimensionTO?: Pick<DashDimensionTO, 'dimension'>[];
  analyticInformations?: { informations?: (string | number | null)[] }[];
}
