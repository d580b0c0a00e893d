import { observable, observableArray } from 'kxs/kxobservable';
import { actions, log, type model, state } from 'vkcore';
import type { ReportsSection } from '../../layout/layoutTemplate.ts';
import { getTypeDefinition } from '../../layout/viewConstructor.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { isEmpty, isValues } from '../../templates/record.ts';
import { handleStateUpdate, populateRowDataIntoListTemplate } from '../../templates/rowTemplateUtils.ts';
import type { ItemTemplate, TemplateItem } from '../../templates/templateItem.ts';
import { REPORT_CONFIG_RESOURCE_NAME as objectName } from '../../vocabulary/serverNames.ts';

/** A report that a layout names. */
export interface ConfiguredReport {
  readonly id: unknown;
  readonly objectResource?: string;
  readonly reportFilters?: unknown;
}

const isReport = (config: unknown): config is ConfiguredReport => isValues(config) && !isEmpty(config.id);

/** The rows of the configured reports, in the order of the layout. Numbers and texts may stand for each other. */
export const selectReports = (
  rows: readonly model.Row[],
  configs: readonly ConfiguredReport[],
  keyName: string,
): readonly model.Row[] => configs.flatMap(({ id }) => rows.filter((row) => String(row.get(keyName)) === String(id)));

function getBiReportFieldsTemplate(): ItemTemplate {
  const field = { rawDisplayType: 'text', hidden: false, showLabel: false, type: 'string' };
  return {
    itemKey: { name: 'ReportConfigId' },
    primaryItem: {
      ...field,
      name: 'ChartType',
      isLov: true,
      lookupAttribute: 'LookupCode',
      meaningAttribute: 'Meaning',
    },
    secondaryItem: { ...field, name: 'ReportConfigName', isLov: false },
  };
}

/** The reports that a record's page leads to. */
export class SummaryReports {
  readonly cards = observableArray<TemplateItem>();
  readonly title;
  readonly configs: readonly ConfiguredReport[];
  rows: readonly model.Row[] = [];
  reportConfigKey = '';

  readonly listKey: string;
  readonly #template = getBiReportFieldsTemplate();

  constructor(
    private readonly visit: ScreenVisit,
    readonly section: ReportsSection,
  ) {
    this.listKey = `summary-${visit.stateId}`;
    this.configs = section.reportConfigs.filter(isReport);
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
