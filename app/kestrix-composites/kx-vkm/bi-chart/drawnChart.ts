import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { IntlNumberConverter } from 'kxs/kxconverter-number';
import { computed, observable } from 'kxs/kxobservable';
import { say } from '../../../i18n/reports.ts';
import { toMidSentence } from '../../../i18n/toMidSentence.ts';
import { parameterOf } from '../../../reports/chartConfig.ts';
import { FormattingService } from '../../../shell/formatting/formattingService.ts';
import { isEmpty, type Values } from '../../../templates/record.ts';
import { ChartLegend } from './chartLegend.ts';
import {
  type ChartSetup,
  groupSlices,
  labelRows,
  mergeSlices,
  type RowLabel,
  sumSlices,
  valuesOf,
} from './chartSetup.ts';
import { type RoleLabels, readRoleLabels } from './roleLabels.ts';
import { findSeriesColors } from './seriesColors.ts';

const percentConverter = () =>
  new IntlNumberConverter({ style: 'percent', minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** Returns a converter for short numbers, since labels have little room in a donut. */
const shortConverter = () => new IntlNumberConverter({ style: 'decimal', decimalFormat: 'short' });

/** Item of the chart, with the row that it represents. */
type ChartItem = Values & { readonly row: Values };

const createProvider = (items: readonly ChartItem[]) => new ArrayDataProvider(items);

const numberOf = (value: unknown) => (isEmpty(value) ? null : Number(value));

/** A report's chart on the page, with the rows that the user has selected. */
export class DrawnChart {
  readonly labels;
  readonly selectedFilterValue = observable<unknown>('');
  readonly chartData = observable(createProvider([]));
  /** Undefined if the report has no filter. */
  readonly availableReportFilters;
  readonly filterLabel: string;

  readonly type: string | undefined;
  readonly hasAxes: boolean;
  readonly drilling: 'on' | 'off';
  /** Whether the chart's built-in legend lists the series. */
  readonly showsSeries: 'on' | 'off' | 'auto';
  readonly legend;
  readonly styleDefaults;
  readonly #rows: readonly Values[];
  readonly #groupOf: RowLabel;
  readonly #seriesOf: RowLabel;
  readonly #customLegend: ChartLegend | undefined;
  readonly #percentConverter = percentConverter();
  readonly #pieSum: number;
  /** Colors by series. Empty for a chart with a single series, which gets the first color of the theme. */
  readonly #colors: ReadonlyMap<unknown, string>;

  constructor(
    readonly setup: ChartSetup,
    rows: readonly Values[],
  ) {
    const { type, config, effects } = setup;
    this.#groupOf = labelRows(rows, 'group');
    this.#seriesOf = labelRows(rows, 'series');
    this.#rows = type === 'pie' ? groupSlices(rows, this.#seriesOf).flat() : rows;
    const isBubbleOrScatter = type === 'bubble' || type === 'scatter';
    this.labels = observable<RoleLabels>(readRoleLabels(config));
    this.type = type === 'donut' ? 'pie' : type;
    this.hasAxes = isBubbleOrScatter || type === 'bar' || type === 'area' || type === 'combo';
    this.drilling = isBubbleOrScatter || !config.drilldown ? 'off' : 'on';
    this.showsSeries = isBubbleOrScatter ? 'off' : this.hasAxes ? setup.showLegend : 'auto';
    this.#pieSum = sumSlices(rows);
    const seriesName = this.#nameOf('series');
    const series = [...new Set(rows.map(this.#seriesOf))].filter((each) => !isEmpty(each));
    this.#colors = seriesName === undefined ? new Map() : findSeriesColors(seriesName, series);
    this.#customLegend = isBubbleOrScatter ? new ChartLegend(setup, rows) : undefined;
    // At its default size, the legend of a small chart would have to be scrolled to see most of the names.
    this.legend = {
      position: 'bottom',
      maxSize: '45%',
      ...(this.#customLegend && { sections: this.#customLegend.sections }),
    };
    this.styleDefaults = type === 'donut' ? { pieInnerRadius: effects.innerRadius } : {};

    const filters = valuesOf(rows, 'reportFilter');
    this.filterLabel = String(config.reportFilterLabel ?? '');
    this.availableReportFilters = config.reportFilter
      ? new ArrayDataProvider(
          // An empty value selects all rows.
          filters.flatMap((value) =>
            value === undefined ? [] : [{ value, label: String(value) || say('labels.ALL') }],
          ),
          { keyAttributes: 'value', textFilterAttributes: ['label'] },
        )
      : undefined;
    this.select(config.reportFilter ? filters[0] : undefined);
  }

  /** Draws only the rows with this filter value, or all rows if the value is empty. */
  select(value: unknown): void {
    this.selectedFilterValue.value = value ?? '';
    const rows = isEmpty(value) ? this.#rows : this.#rows.filter((row) => row.reportFilter === value);
    const items = this.setup.type === 'pie' ? groupSlices(rows, this.#seriesOf).flatMap(mergeSlices) : rows;
    this.chartData.value = createProvider(items.map((row) => this.#toItem(row)));
  }

  readonly xAxis = computed(() => ({
    title: this.#nameOf('xAxis') ?? this.labels.value.group,
    // The names of the groups are beside the bars, where large text needs more room.
    ...(this.setup.effects.orientation === 'horizontal' && { maxSize: '50%' }),
  }));
  readonly yAxis = computed(() => ({
    title: this.#nameOf('yAxis') ?? this.labels.value.value,
    // There are no half leads.
    ...(this.#rows.every(({ value }) => Number.isInteger(Number(value ?? 0))) && { minStep: 1 }),
    ...(this.#converter.value && { tickLabel: { converter: this.#converter.value } }),
  }));

  readonly valueFormats = computed(() => {
    const { group, series, value } = this.labels.value;
    const amounts = this.#amountFormat.value;
    return {
      group: toTooltipLabel(group),
      series: toTooltipLabel(series),
      value: { ...toTooltipLabel(value), ...amounts },
      targetValue: { ...toTooltipLabel(this.#nameOf('targetValue')), ...amounts },
      ...(this.#customLegend && {
        x: toTooltipLabel(this.#nameOf('xAxis')),
        y: toTooltipLabel(this.#nameOf('yAxis')),
        z: toTooltipLabel(this.#nameOf('zAxis')),
      }),
    };
  });

  /**
   * Explains that the percentages are shares of the whole report, since they don't add up to 100% while the report is
   * filtered. Otherwise empty.
   */
  readonly shareNote = computed(() => {
    if (this.setup.type !== 'pie' || isEmpty(this.selectedFilterValue.value)) return '';
    const { records } = this.labels.value;
    return records ? say('biReports.SHARE_OF_ALL', toMidSentence(records)) : say('biReports.SHARE_OF_REPORT');
  });

  /** Screen readers also get each slice's share of the drawn ones, which must not pass for the share on the slice. */
  readonly translations = computed(() =>
    this.shareNote.value ? { labelPercentage: say('biReports.SHARE_OF_CHART') } : {},
  );

  readonly #converter = computed(() => {
    const { currency } = this.labels.value;
    if (!currency) return undefined;
    return new IntlNumberConverter({ style: 'currency', currency, minimumFractionDigits: 0, maximumFractionDigits: 2 });
  });

  /** Writes amounts in full, since short ones would have different precisions: "€1,718.2K" beside "€2,528,430.50". */
  readonly #amountFormat = computed(() => {
    const { currency } = this.labels.value;
    const format = (value: unknown) => FormattingService.getInstance().formatCurrencyOfCode(value, currency);
    return currency ? { converter: { format }, scaling: 'none' } : {};
  });

  readonly colorOf = (series: unknown): string | undefined => this.#colors.get(series);

  #nameOf(role: string): string | undefined {
    const name = parameterOf(this.setup.config, role)?.paramValue;
    return isEmpty(name) ? undefined : String(name);
  }

  #toItem(row: Values): ChartItem {
    const legend = this.#customLegend;
    if (!legend) {
      const item = { row, groupId: [this.#groupOf(row)], seriesId: this.#seriesOf(row) };
      const [value, targetValue] = [numberOf(row.value), numberOf(row.targetValue)];
      const label = this.setup.type === 'pie' ? this.#shareOf(row) : shortConverter().format(value ?? 0);
      return { ...item, value, targetValue, ...(this.type === 'pie' && { label }) };
    }
    const [x, y, z] = [row.xAxis, row.yAxis, row.zAxis].map(numberOf);
    const look = { color: legend.colorOf(row), markerShape: legend.shapeOf(row), categories: legend.categoriesOf(row) };
    return { row, groupId: [row.group], seriesId: row.series, x, y, z, ...look };
  }

  /** Returns the row's share of the whole report, even while only a part of it is drawn. */
  #shareOf({ value }: Values): string {
    return this.#pieSum > 0 ? this.#percentConverter.format(Number(value) / this.#pieSum) : '';
  }
}

/** If the label is empty, the chart uses its default label for the kind of value. */
const toTooltipLabel = (tooltipLabel: string | undefined) => (tooltipLabel ? { tooltipLabel } : {});
