/*
 * Requests the figures of a report and turns the answer in the store into chart items. Reports on
 * a saved search and other reports use different actions and answer formats, but both end in the
 * same figures and views. The caller gets progress through a callback and must call the returned
 * function to stop it.
 */
import { actions, log, type model, state } from 'vkcore';
import { parseChartConfig } from '../../reports/chartConfig.ts';
import { readCountedItems, toChartItems } from '../../reports/chartItems.ts';
import { followGroupOrder, loadGroupOrder, sortGroups } from '../../reports/groupOrder.ts';
import { type ReportColumn, readColumns } from '../../reports/reportColumns.ts';
import { getFailurePanelType } from '../../shell/verdictOf.ts';
import { isValues, type Values } from '../../templates/record.ts';

export type ReportView = 'loading' | 'reportLoaded' | 'emptyReport' | 'error' | 'erroroffline';

/** Data for the chart of a report. */
export interface ReportFigures {
  readonly items: readonly Values[];
  /** Column metadata, as received from the report service. */
  readonly metadata?: Values | undefined;
  readonly columns: readonly ReportColumn[];
}

export const isForSavedSearch = (report: model.Row): boolean => report.get('DatasourceType') === 'CRV_SAVED_SEARCH';

/**
 * Counts of a saved search arrive without columns and are sorted by group order. Other answers are
 * read defensively: an answer without a list of rows gives no items, which shows as an empty
 * report instead of an error.
 */
function readAnswer(report: model.Row, answer: unknown): ReportFigures {
  if (isForSavedSearch(report))
    return { items: sortGroups(readCountedItems(answer), report.currentValues), columns: [] };
  const { Rows, metadata } = isValues(answer) ? answer : {};
  const columns = readColumns(metadata);
  const config = parseChartConfig(report.get('ChartConfigData')) ?? {};
  const rows = Array.isArray(Rows) ? Rows.filter(isValues) : [];
  return { items: toChartItems(rows, columns, config), metadata: isValues(metadata) ? metadata : undefined, columns };
}

/** Fetches the data of a report, and reports its progress until the returned function is called. */
export function fetchReport(
  key: string,
  report: model.Row,
  filterExpressions: readonly string[],
  onChange: (view: ReportView, figures?: ReportFigures) => void,
): () => void {
  const path = String(report.get('DatasourceIdentifier'));
  const fail = (error: unknown) => {
    log.VKCoreLogger.getLogger().error('Failed to show a report: ', error);
    onChange(getFailurePanelType());
  };
  // Runs on each change of the store entry and of the group order. Until the stage is final it
  // reports nothing, except for a failure.
  const read = () => {
    const { stage, data, error } = state.store.getState().bi[key] ?? {};
    if (stage === 'failed') fail(error);
    if (stage !== 'final') return;
    try {
      const figures = readAnswer(report, data);
      onChange(figures.items.length > 0 ? 'reportLoaded' : 'emptyReport', figures);
    } catch (mismatch) {
      // An answer that can't be interpreted is handled like a failed request.
      fail(mismatch);
    }
  };
  onChange('loading');
  // Followed before the request is dispatched, so that no change of the entry is missed.
  const unsubscribers = [state.follow(({ bi }) => bi[key], read)];
  const chartConfig = String(report.get('ChartConfigData'));
  const chartType = String(report.get('ChartType'));
  const request = isForSavedSearch(report)
    ? actions.fetchSSReport(key, { biQuery: { path, chartConfig, chartType } })
    : actions.fetchBIReport(key, { biQuery: { path, filterExpressions } });
  if (isForSavedSearch(report)) {
    // The group order may arrive after the counts. Reading the stored answer again then sorts it
    // anew without another report request.
    unsubscribers.push(followGroupOrder(report.currentValues, read));
    void loadGroupOrder(report.currentValues);
  }
  void state.store.dispatch(request);
  // Stops the callbacks, but doesn't cancel the request.
  return () => {
    for (const unsubscribe of unsubscribers) unsubscribe();
  };
}
