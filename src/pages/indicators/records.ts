/** A subject area of the company's data warehouse, with its indicators. */
export interface DatamartTO {
  id: number;
  title?: string;
  description?: string;
  countDashIndicator?: number;
}

export interface DashIndicatorTO {
  id: number;
  title?: string;
  /** The indicator's figures for one year. Missing or null if there are no figures. */
  dimension?: { labels?: string[]; values?: number[] } | null;
}

/** One data series in the chart of an indicator. */
export interface DashDimensionTO {
  dimension?: string;
  labels?: string[];
  values?: number[];
}

/** The detailed figures of an indicator, as a table. A row may have more or fewer cells than there are columns. */
export interface IndicatorAnalyticTO {
  listDashDimensionTO?: Pick<DashDimensionTO, 'dimension'>[];
  analyticInformations?: { informations?: (string | number | null)[] }[];
}
