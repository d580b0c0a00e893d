/*
 * Requests the reports configured for a section and turns the answer in the store into cards.
 * Loading first finds out which attribute identifies a report, because both the request and the
 * choice of cards need its name. After that, data arrives only through the store: a change of the
 * list entry updates the load state and, once the entry is settled, the rows, count and cards.
 */
import { observable } from 'kxs/kxobservable';
import { actions, log, type model, state } from 'vkcore';
import type { ReportsSection } from '../../layout/layoutTemplate.ts';
import { getTypeDefinition } from '../../layout/viewConstructor.ts';
import { RecordCards } from '../../records/list/recordCards.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import {
  type ConfiguredReport,
  getReportTemplate,
  readConfiguredReports,
  selectReports,
} from '../../reports/reportConfigs.ts';
import { REPORT_CONFIG_RESOURCE_NAME as objectName } from '../../vocabulary/serverNames.ts';
import { PartLoadState } from './partLoadState.ts';

/** The reports that users can open from a record's page. */
export class SummaryReports {
  readonly cards;
  readonly title;
  readonly configs: readonly ConfiguredReport[];
  readonly loadState = new PartLoadState();
  /** True until the cards are ready. The device may know some reports long before that. */
  readonly isAwaited = observable(true);
  rows: readonly model.Row[] = [];
  reportConfigKey = '';

  readonly listKey: string;
  readonly #records: RecordCards;

  constructor(
    private readonly visit: ScreenVisit,
    readonly section: ReportsSection,
  ) {
    // Depends only on the state ID, so a later visit with the same ID finds the earlier entry.
    this.listKey = `summary-${visit.stateId}`;
    this.configs = readConfiguredReports(section.reportConfigs);
    this.#records = new RecordCards({ stateId: visit.stateId, objectName, template: getReportTemplate() });
    this.cards = this.#records.items;
    visit.onEnd(() => this.#records.end());
    this.title = { name: objectName, label: section.reports.label, count: observable(0) };
  }

  async load(): Promise<void> {
    const { visit, configs, listKey } = this;
    // Without configured reports nothing is followed or requested, and `isAwaited` stays true.
    if (configs.length === 0) return;
    this.reportConfigKey = (await getTypeDefinition(objectName)).alternateKey ?? '';
    // The visit may have ended during the wait for the type definition.
    if (visit.isOver) return;
    visit.follow(
      ({ list }) => list[listKey],
      () => this.#show(),
    );
    // The store may have reports from an earlier visit.
    this.#show();
    this.reload();
  }

  reload(): void {
    // One request covers all reports: IDs 4 and 7 become the single value "4,7".
    const params = { [this.reportConfigKey]: this.configs.map(({ id }) => id).join(',') };
    const request = { objectName, useElastic: false, query: { name: ['default'], params } };
    void state.store.dispatch(actions.fetch(this.listKey, request));
  }

  #show(): void {
    const entry = state.store.getState().list[this.listKey] ?? {};
    const { data, error } = entry;
    this.loadState.update(entry);
    // Until the entry is settled, earlier rows and cards stay in place.
    if (!state.isSettled(entry)) return;
    if (error) log.VKCoreLogger.getLogger().error('Failed to load the reports of a record: ', error);
    // A failure without data counts as an empty list, so it ends the wait too.
    this.rows = data?.rows ?? [];
    this.title.count.value = this.rows.length;
    this.#records.show(selectReports(this.rows, this.configs, this.reportConfigKey));
    // Set last, so that whoever reacts to it finds the cards filled.
    this.isAwaited.value = false;
  }
}
