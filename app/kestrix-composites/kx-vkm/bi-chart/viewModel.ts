/*
 * Turns the report's settings, rows and columns into one DrawnChart for the template, and the
 * user's gestures on that chart into a selection or a drill event. When the element is connected,
 * the properties are compared with those of the last drawing, then the setup and the chart are
 * built, and the role labels follow later. Both handlers get their chart from the template's data,
 * while the drill event takes the report's settings from the current properties.
 */
import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';
import { say } from '../../../i18n/reports.ts';
import type { DrillActionDetail } from '../../../reports/reportDrill.ts';
import { logGesture } from '../../../shell/userActionLog.ts';
import { isEmpty, type Values } from '../../../templates/record.ts';
import { Constants } from '../../../vocabulary/index.ts';
import { type ControlEvent, isByUser } from '../shared/field/formInput.ts';
import { setUpChart } from './chartSetup.ts';
import { DrawnChart } from './drawnChart.ts';
import type { BiChartProperties } from './index.ts';
import { findRoleLabels } from './roleLabels.ts';

/** Event detail of the chart. Its items include their rows. */
interface ItemDrill {
  readonly group?: unknown;
  readonly series?: unknown;
  readonly itemData: { readonly row: Values };
}

export class BiChartViewModel implements ViewModel<BiChartProperties> {
  /** The report's chart. Empty if the report has no chart settings. */
  readonly charts = observable<readonly DrawnChart[]>([]);
  readonly chartAriaLabel = observable('');
  readonly translate = say;
  readonly drillHint = say(matchMedia('(pointer: fine)').matches ? 'biReports.OPEN_HINT_MOUSE' : 'biReports.OPEN_HINT');

  /**
   * The properties that the chart was drawn from. If they're the same after the element was moved in the page, the
   * user's selection stays.
   */
  #drawnProperties: readonly unknown[] = [];

  constructor(private readonly context: ViewModelContext<BiChartProperties>) {
    context.element.classList.add('kx-vkm-component');
  }

  connected(): void {
    const { props, item, columns } = this.context.properties;
    const newProperties = [props, item, columns];
    // Compares by identity, so changes inside the same row array don't lead to a new chart. At
    // first the stored list is empty, and three undefined properties count as equal to it, which
    // leaves `charts` empty.
    if (newProperties.every((each, at) => each === this.#drawnProperties[at])) return;
    this.#drawnProperties = newProperties;
    const name = props?.ReportConfigName;
    this.chartAriaLabel.value = isEmpty(name) ? '' : say('accessibility.VISUALIZATION_CHART', String(name));
    const setup = props && setUpChart(props, columns);
    const rows = item ?? [];
    const chart = setup && new DrawnChart(setup, rows);
    this.charts.value = chart ? [chart] : [];
    if (!chart || !props) return;
    const { element } = this.context;
    element.dataset.chart = setup.type;
    // Each group along a vertical axis needs room for its name.
    const hasVerticalGroupAxis = chart.hasAxes && setup.effects.orientation === 'horizontal';
    // Rows with the groups North, South and North give 2. A chart without such an axis gets 0.
    const groups = hasVerticalGroupAxis ? new Set(rows.map(({ group }) => group)).size : 0;
    element.style.setProperty('--bi-chart-groups', String(groups));
    // The chart is shown without waiting for its labels. The callback keeps its own chart, so
    // labels that arrive late can't end up in a newer one.
    void findRoleLabels(setup.config, props).then((labels) => {
      chart.labels.value = labels;
    });
  }

  readonly onFilterChange = (event: ControlEvent, { data: chart }: { readonly data: DrawnChart }): void => {
    if (!isByUser(event)) return;
    logGesture(Constants.BIREPORT_FILTER_CHANGE, Constants.REPORT_CONFIG_RESOURCE_NAME);
    chart.select(event.detail.value);
  };

  readonly drill = ({ detail }: CustomEvent<ItemDrill>, { data: chart }: { readonly data: DrawnChart }): void => {
    const { config: chartConfigData } = chart.setup;
    const { props: dataVisualizationConfig } = this.context.properties;
    if (!chartConfigData.drilldown || !dataVisualizationConfig) return;
    const { row } = detail.itemData;
    // The chart labels empty values, for example with "None". Records don't contain these labels.
    const group = isEmpty(row.group) ? undefined : detail.group;
    const series = isEmpty(row.series) ? undefined : detail.series;
    // The order matters: `group`, `series` and `itemData` come after the spread, so they replace
    // the chart's own values, and `itemData` becomes the bare row.
    const drill: DrillActionDetail = {
      detail: { ...detail, group, series, itemData: row },
      dataVisualizationConfig,
      chartConfigData,
    };
    this.context.element.dispatchEvent(new CustomEvent('drillAction', { detail: drill, bubbles: true }));
  };
}
