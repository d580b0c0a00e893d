import { observable, observableArray } from 'kxs/kxobservable';
import { actions, log, type model, state } from 'vkcore';
import type { ReportsSection } from '../../layout/layoutTemplate.ts';
import { getTypeDefinition } from '../../layout/viewConstructor.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import {
  type ConfiguredReport,
  getReportTemplate,
  readConfiguredReports,
  selectReports,
} from '../../reports/reportConfigs.ts';
import { handleStateUpdate, populateRowDataIntoListTemplate } from '../../templates/rowTemplateUtils.ts';
import type { TemplateItem } from '../../templates/templateItem.ts';
import { REPORT_CONFIG_RESOURCE_NAME as objectName } from '../../vocabulary/serverNames.ts';

/** The reports that a record's page leads to. */
export class SummaryReports {
  readonly cards = observableArray<TemplateItem>();
  readonly title;
  readonly configs: readonly ConfiguredReport[];
  rows: readonly model.Row[] = [];
  reportConfigKey = '';

  readonly listKey: string;
  readonly #template = getReportTemplate();

  constructor(
    private readonly visit: ScreenVisit,
    readonly section: ReportsSection,
  ) {
    this.listKey = `summary-${visit.stateId}`;
    this.configs = readConfiguredReports(section.reportConfigs);
    this.title = { name: objectName, label: section.reports.label, count: observable(0) };
  }

  async load(): Promise<void> {
    const { visit, configs, listKey } = this;
    if (configs.length === 0) return;
    this.reportConfigKey = (await getTypeDefinition(objectName)).alternateKey ?? '';
    if (visit.isOver) return;
    visit.follow(
      ({ list }) => list[listKey],
      () => this.#show(),
    );
    const params = { [this.reportConfigKey]: configs.map(({ id }) => id).join(',') };
    const request = { objectName, useElastic: false, query: { name: ['default'], params } };
    void state.store.dispatch(actions.fetch(listKey, request));
  }

  #show(): void {
    const { list, lov } = state.store.getState();
    try {
      const rows = handleStateUpdate(list[this.listKey]);
      if (typeof rows === 'string') return;
      this.rows = rows;
      this.title.count.value = rows.length;
      const shown = selectReports(rows, this.configs, this.reportConfigKey);
      populateRowDataIntoListTemplate(shown, this.#template, lov[objectName], this.cards, [], [], objectName);
    } catch (error) {
      log.VKCoreLogger.getLogger().error('The reports for a record did not load: ', error);
    }
  }
}
