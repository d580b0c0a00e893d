/*
 * Connects the shapes of one reference line or area with its definition and axis, so that tooltips
 * and category highlighting can treat it much like a data item. The label for screen readers is
 * written once, at construction, while the tooltip is worked out anew for each position of the
 * pointer.
 */
import type { Peer } from '../../../plx/component/contract.ts';
import type { TooltipContent } from '../../../plx/overlay/htmlTooltipManager.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import type { ReferenceObject } from '../../axis/axisOptions.ts';
import type { Chart } from '../chart.ts';
import { type AxisName, findRefObjItem, getRefObjCategories, getRefObjColor } from '../data/referenceObjects.ts';
import { getRefObjTooltip } from '../tooltips/tooltips.ts';

/** Represents a reference line or area of an axis. */
export class ChartRefObjPeer implements Peer {
  readonly #chart: Chart;
  readonly #displayables: readonly Displayable[];
  readonly #refObj: ReferenceObject;
  readonly #index: number;
  readonly #axis: AxisName;

  constructor(
    chart: Chart,
    displayables: readonly Displayable[],
    refObj: ReferenceObject,
    index: number,
    axis: AxisName,
  ) {
    this.#chart = chart;
    this.#displayables = displayables;
    this.#refObj = refObj;
    this.#index = index;
    this.#axis = axis;
    // Only a missing description falls back to the text. An empty one counts as given, and leaves
    // the shapes without a label.
    const label = refObj.shortDesc ?? refObj.text;
    // Without a text, screen readers have nothing to announce.
    if (!label) return;
    for (const displayable of displayables) {
      displayable.setAriaRole('img');
      displayable.setAriaProperty('label', label);
    }
  }

  getCategories(): readonly string[] {
    return getRefObjCategories(this.#refObj);
  }

  getDisplayables(): readonly Displayable[] {
    return this.#displayables;
  }

  /** Returns the index among the reference objects of the axis. */
  getIndex(): number {
    return this.#index;
  }

  getAxisType(): AxisName {
    return this.#axis;
  }

  getDatatip(_target?: Displayable, x?: number, y?: number): TooltipContent | undefined {
    // Both coordinates are needed to convert a position into axis values. Otherwise the item is
    // looked up with an undefined x value. The x value matters for a reference object made of
    // several items, where the tooltip depends on the place that is pointed at.
    const xVal = x === undefined || y === undefined ? undefined : this.#chart.getValsAt(x, y).x;
    return getRefObjTooltip(this.#chart, this.#refObj, this.#axis, findRefObjItem(this.#chart, this.#refObj, xVal));
  }

  getDatatipColor(): string {
    return getRefObjColor(this.#refObj);
  }
}
