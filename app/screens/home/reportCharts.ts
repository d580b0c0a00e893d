import { observable } from 'kxs/kxobservable';
import { actions, log, type model, state, util } from 'vkcore';
import { parseChartConfig, resourceOf } from '../../reports/chartConfig.ts';
import { readCountedItems } from '../../reports/chartItems.ts';
import { loadGroupOrder, sortGroups } from '../../reports/groupOrder.ts';
import type { Values } from '../../templates/record.ts';
import { DEFAULT_QUERY, REPORT_CONFIG_RESOURCE_NAME as objectName } from '../../vocabulary/constants.ts';
import type { CardEntry } from './cardEntry.ts';
import type { CardFeed } from './cardFeeds.ts';

/** Charts get no data offline or in demo mode. */
const hasService = () => util.Utility.isOnline() && !util.Utility.isInDemoMode();

const reportNumberOf = ({ cardConfig }: CardEntry) => String(cardConfig.id);

const toItem = (entry: CardEntry, report?: Values, items?: readonly Values[]) => ({
  type: 'visualization',
  id: reportNumberOf(entry),
  chartConfiguration: observable(report),
  chartData: observable(items),
  objectResourceName: resourceOf(parseChartConfig(report?.ChartConfigData)),
});

/**
 * Keeps the report charts of the page up to date. One request loads all reports, and another one for each visible chart
 * loads its data.
 */
export class ReportCharts {
  /** Cards with the content that their charts show, as JSON. Empty until a chart has data. */
  readonly #entries = new Map<CardEntry, { shownContent: string }>();
  /** Cards whose data is up to date. */
  readonly #fetched = new Set<CardEntry>();
  #endFollowing: (() => void) | undefined;
  #isFetchScheduled = false;

  constructor(
    private readonly stateId: string,
    private readonly isVisible: (entry: CardEntry) => boolean,
  ) {}

  follow(entry: CardEntry): CardFeed {
    this.#entries.set(entry, { shownContent: '' });
    this.#endFollowing ??= state.follow(
      ({ list }) => list[objectName],
      () => this.update(),
    );
    return { fetch: () => this.#fetch(entry), redraw: () => {}, end: () => this.#end(entry) };
  }

  /** Shows the loaded reports, and requests missing data. */
  update(): void {
    const { stage, data, error } = state.store.getState().list[objectName] ?? {};
    if (this.#isFetchScheduled || stage === undefined || stage === 'asked') return;
    const isOffline = !hasService();
    if (stage === 'failed' && !isOffline)
      log.VKCoreLogger.getLogger().error('home: Failed to fetch the reports: ', error);
    for (const [entry, { shownContent }] of this.#entries) {
      const row = data?.rows.find((each) => String(each.get('ReportConfigNumber')) === reportNumberOf(entry));
      const report = row?.currentValues;
      if (report) entry.rename({ ...entry.defaultHead, header: String(report.ReportConfigName) });
      // Charts that the user has already seen stay visible when the connection is lost.
      if (isOffline && shownContent) continue;
      if (isOffline) entry.show(toItem(entry, report));
      else if (stage === 'failed') entry.fail('failed');
      else if (stage === 'final') this.#showData(entry, row);
    }
  }

  #fetch(entry: CardEntry): void {
    this.#fetched.delete(entry);
    entry.wait('server');
    if (this.#isFetchScheduled) return;
    this.#isFetchScheduled = true;
    // Loads the reports of all cards with one request.
    queueMicrotask(() => {
      this.#isFetchScheduled = false;
      if (this.#entries.size === 0) return;
      const params = { ReportConfigNumber: [...this.#entries.keys()].map(reportNumberOf).join(',') };
      const dynamicParams = [{ id: 'DatasourceType', operator: 'equals', value: 'CRV_SAVED_SEARCH' }];
      const request = { objectName, useElastic: false, query: { name: [DEFAULT_QUERY], params, dynamicParams } };
      void state.store.dispatch(actions.fetch(objectName, request));
    });
  }

  #showData(entry: CardEntry, row: model.Row | undefined): void {
    entry.isLeftOut.value = !row;
    if (!row || this.#fetched.has(entry) || !this.isVisible(entry)) return;
    this.#fetched.add(entry);
    void this.#fetchData(entry, row);
  }

  async #fetchData(entry: CardEntry, row: model.Row): Promise<void> {
    const report = row.currentValues;
    const key = `${this.stateId}-${reportNumberOf(entry)}`;
    const biQuery = {
      path: String(report.DatasourceIdentifier),
      chartConfig: String(report.ChartConfigData),
      chartType: String(report.ChartType),
    };
    await Promise.all([state.store.dispatch(actions.fetchSSReport(key, { biQuery })), loadGroupOrder(report)]);
    const chart = this.#entries.get(entry);
    const { stage, data } = state.store.getState().bi[key] ?? {};
    if (!chart) return;
    if (stage === 'failed') {
      this.#fetched.delete(entry);
      if (hasService()) entry.fail('failed');
      else if (!chart.shownContent) entry.show(toItem(entry, report));
      return;
    }
    const items = sortGroups(readCountedItems(data), report);
    const content = JSON.stringify([report, items]);
    // Avoids redrawing an unchanged chart, which would animate it.
    if (content === chart.shownContent) return;
    chart.shownContent = content;
    entry.show(toItem(entry, report, items));
  }

  #end(entry: CardEntry): void {
    this.#entries.delete(entry);
    if (this.#entries.size > 0) return;
    this.#endFollowing?.();
    this.#endFollowing = undefined;
  }
}
