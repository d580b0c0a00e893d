/*
 * Converts between the values of an axis and coordinates in the plot area. Queries go to the
 * current axis info: a coordinate passed in is first shifted by the left overflow, a coordinate in
 * the result is shifted back, and plain values pass through unshifted. Without an info, lookups
 * give undefined, lists of ticks are empty, and the limits of the global and the visible range are
 * 0. The only state kept here is the pair of visible ends, which is tied to one info object.
 */
import { Axis } from '../../axis/axis.ts';
import type { ChartAxisView } from '../contract.ts';

const roundToTenth = (coord: number) => Math.round(coord * 10) / 10;

/**
 * An axis of a chart. Its own coordinates start before the plot area if its first label needs room. The chart uses
 * coordinates of the plot area, so they are converted here. Angles are the same in both.
 */
export class ChartAxis extends Axis implements ChartAxisView {
  /**
   * The ends belong to the info object they were computed from, which is compared by identity. A
   * changed visible range therefore has to arrive with a new info, or the old ends stay in use.
   */
  #cachedEnds: { readonly info: unknown; readonly ends: readonly [number, number] } | undefined;

  axisToPlotArea(coord: number): number;
  axisToPlotArea(coord: number | undefined): number | undefined;
  axisToPlotArea(coord: number | undefined): number | undefined {
    if (coord === undefined || this.getPosition() === 'tangential') return coord;
    // With an overflow of 12.34, the axis coordinate 50 becomes 37.66 and is returned as 37.7.
    return roundToTenth(coord - this.getLeftOverflow());
  }

  plotAreaToAxis(coord: number, isRounded = true): number {
    if (this.getPosition() === 'tangential') return coord;
    const axisCoord = coord + this.getLeftOverflow();
    // Whole pixels by default, so converting there and back can move a coordinate slightly. Pass
    // false to keep the fraction.
    return isRounded ? Math.round(axisCoord) : axisCoord;
  }

  getPosition() {
    return this.getOptions().position;
  }

  isGroupAxis(): boolean {
    return this.getOptions()._isGroupAxis === true;
  }

  isFullViewport(): boolean {
    return this.getViewportMin() === this.getGlobalMin() && this.getViewportMax() === this.getGlobalMax();
  }

  getValAt(coord: number): number | undefined {
    return this.getInfo()?.getValAt(this.plotAreaToAxis(coord));
  }

  getUnboundedValAt(coord: number): number | undefined {
    return this.getInfo()?.getUnboundedValAt(this.plotAreaToAxis(coord));
  }

  getUnboundedLinearValAt(coord: number): number | undefined {
    return this.actualToLinear(this.getUnboundedValAt(coord));
  }

  getCoordAt(value: number | undefined): number | undefined {
    return this.axisToPlotArea(this.getInfo()?.getCoordAt(value));
  }

  getBoundedCoordAt(value: number | undefined): number | undefined {
    return this.axisToPlotArea(this.getInfo()?.getBoundedCoordAt(value));
  }

  getUnboundedCoordAt(value: number | undefined): number | undefined {
    return this.axisToPlotArea(this.getInfo()?.getUnboundedCoordAt(value));
  }

  getBaselineCoord(): number | undefined {
    return this.axisToPlotArea(this.getInfo()?.getBaselineCoord());
  }

  getMajorTickCoords(): readonly number[] {
    // Each coordinate is a number, so the first overload applies and the list can't contain
    // undefined.
    return (this.getInfo()?.getMajorTickCoords() ?? []).map((coord) => this.axisToPlotArea(coord));
  }

  getMinorTickCoords(): readonly number[] {
    return (this.getInfo()?.getMinorTickCoords() ?? []).map((coord) => this.axisToPlotArea(coord));
  }

  linearToActual(value: number | undefined): number | undefined {
    return this.getInfo()?.linearToActual(value);
  }

  actualToLinear(value: number | undefined): number | undefined {
    return this.getInfo()?.actualToLinear(value);
  }

  getGlobalMin(): number {
    return this.getInfo()?.getGlobalMin() ?? 0;
  }

  getGlobalMax(): number {
    return this.getInfo()?.getGlobalMax() ?? 0;
  }

  getViewportMin(): number {
    return this.getInfo()?.getViewportMin() ?? 0;
  }

  getViewportMax(): number {
    return this.getInfo()?.getViewportMax() ?? 0;
  }

  getDataMin(): number | undefined {
    // Stays undefined without an info, unlike the global and visible limits, so missing data can
    // be told from a minimum of 0.
    return this.getInfo()?.getDataMin();
  }

  getDataMax(): number | undefined {
    return this.getInfo()?.getDataMax();
  }

  getLinearGlobalMin(): number {
    return this.actualToLinear(this.getGlobalMin()) ?? 0;
  }

  getLinearGlobalMax(): number {
    return this.actualToLinear(this.getGlobalMax()) ?? 0;
  }

  getLinearViewportMin(): number {
    return this.actualToLinear(this.getViewportMin()) ?? 0;
  }

  getLinearViewportMax(): number {
    return this.actualToLinear(this.getViewportMax()) ?? 0;
  }

  getMajorIncrement(): number | undefined {
    return this.getInfo()?.getMajorIncrement();
  }

  getMinExtent(): number {
    return this.getInfo()?.getMinExtent() ?? 0;
  }

  getLeftOverflow(): number {
    const info = this.getInfo();
    // In right-to-left languages the axis ends on the left, so the overflow at its end is the one
    // on the left.
    return (this.getOptions().isRTL ? info?.getEndOverflow() : info?.getStartOverflow()) ?? 0;
  }

  getRightOverflow(): number {
    const info = this.getInfo();
    return (this.getOptions().isRTL ? info?.getStartOverflow() : info?.getEndOverflow()) ?? 0;
  }

  getLength(): number {
    return this.getMaxCoord() - this.getMinCoord();
  }

  getMinCoord(): number {
    // The range can start at the larger coordinate, for example if values grow upwards while
    // pixels count downwards. Taking the minimum and maximum keeps the length from being negative.
    return Math.min(...this.#getEnds());
  }

  getMaxCoord(): number {
    return Math.max(...this.#getEnds());
  }

  /**
   * Returns the coordinates where the visible range starts and ends. Cached, because it's called for each drawn item.
   */
  #getEnds(): readonly [number, number] {
    const info = this.getInfo();
    // Before the first info exists, both sides are undefined and count as equal. Nothing is
    // computed then, and the fallback below returns 0 for both ends.
    if (this.#cachedEnds?.info !== info) {
      const [from = 0, to = 0] = [this.getViewportMin(), this.getViewportMax()].map((end) =>
        this.getUnboundedCoordAt(end),
      );
      this.#cachedEnds = { info, ends: [from, to] };
    }
    return this.#cachedEnds?.ends ?? [0, 0];
  }
}
