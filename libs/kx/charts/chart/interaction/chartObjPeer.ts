import type { Displayable } from '../../../plx/scene/displayable.ts';
import type { Chart } from '../chart.ts';
import type { ChartPeer, PlotPoint } from '../contract.ts';
import { ChartDataItem } from '../data/chartDataItem.ts';
import { getDataItemId, getGroup, getNestedDataItemId, getSeries, isNested } from '../data/items.ts';
import { getCategories, isDataItemDrillable, isSeriesDrillable } from '../data/series.ts';

const orNone = (index: number | undefined) => (index === undefined || index < 0 ? -1 : index);

/** Stands for an item, a part of one, or a whole series where no group is given. */
export class ChartObjPeer implements ChartPeer {
  readonly #chart: Chart;
  readonly #displayables: readonly Displayable[];
  readonly #series: number;
  readonly #group: number;
  readonly #item: number;
  readonly #dataPos: PlotPoint | undefined;

  constructor(
    chart: Chart,
    displayables: readonly Displayable[],
    series: number,
    group?: number,
    item?: number,
    dataPos?: PlotPoint,
  ) {
    this.#chart = chart;
    this.#displayables = displayables;
    this.#series = orNone(series);
    this.#group = orNone(group);
    this.#item = orNone(item);
    this.#dataPos = dataPos;
  }

  /** Makes what a shape on the drawing stands for known to the chart. */
  static associate(
    shape: Displayable | undefined,
    chart: Chart,
    series: number,
    group?: number,
    item?: number,
    dataPos?: PlotPoint,
  ): void {
    if (!shape) return;
    const peer = new ChartObjPeer(chart, [shape], series, group, item, dataPos);
    chart.registerObject(peer);
    chart.getEventManager()?.associate(shape, peer);
  }

  getChart(): Chart {
    return this.#chart;
  }

  getDataPosition(): PlotPoint | undefined {
    return this.#dataPos;
  }

  getSeriesIndex(): number {
    return this.#series;
  }

  getGroupIndex(): number {
    return this.#group;
  }

  getNestedDataItemIndex(): number {
    return this.#item;
  }

  getSeries() {
    return getSeries(this.#chart, this.#series);
  }

  getGroup() {
    return this.#group < 0 ? undefined : getGroup(this.#chart, this.#group);
  }

  getDataItemId() {
    if (isNested(this.#item)) return getNestedDataItemId(this.#chart, this.#series, this.#group, this.#item);
    return getDataItemId(this.#chart, this.#series, this.#group);
  }

  getId(): ChartDataItem {
    return new ChartDataItem(this.getDataItemId(), this.getSeries(), this.getGroup());
  }

  getCategories(): readonly string[] {
    return getCategories(this.#chart, this.#series, this.#group, this.#item);
  }

  getDisplayables(): readonly Displayable[] {
    return this.#displayables;
  }

  isDrillable(): boolean {
    return this.#group < 0
      ? isSeriesDrillable(this.#chart, this.#series)
      : isDataItemDrillable(this.#chart, this.#series, this.#group, this.#item);
  }

  isNavigable(): boolean {
    return this.#group >= 0;
  }
}
