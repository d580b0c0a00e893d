/*
 * Maps the categories of an axis to pixels and back, and lays out their labels level by level. The
 * constructor works in a fixed order: it reads the groups, derives the value range and the visible
 * range, builds a scale for uneven widths if there are ratios for it, and only then creates the
 * labels, which need the finished scale. A leaf with index i covers the values from i - 0.5 to i +
 * 0.5; borders, label widths and ticks all rely on that.
 */
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { AxisOptions } from './axisOptions.ts';
import { BaseAxisInfo } from './baseAxisInfo.ts';
import { layOutGroups, type PlacedGroup } from './groupLabels.ts';
import { findLeaf, type GroupLevels, type GroupSpan, readGroups } from './groupLevels.ts';
import { UnevenGroups } from './groupScale.ts';
import type { LabelSpace } from './labelSpace.ts';
import { getLevelDepth, type LabelLevel, type TickLabel, toStyle } from './tickLabels.ts';

/**
 * An axis of categories, which can be nested in groups. Its values are the indexes of the innermost ones, starting at
 * 0.
 */
export class GroupAxisInfo extends BaseAxisInfo {
  readonly #groups: GroupLevels;
  readonly #labelSpace: LabelSpace;
  /**
   * Undefined unless there are at least two width ratios; values are then converted linearly
   * between the ends of the axis.
   */
  #unevenGroups: UnevenGroups | undefined;
  /**
   * Innermost level first, the reverse of the order in the groups. Stays empty if labels are off
   * or there are no groups.
   */
  #labels: readonly LabelLevel[] = [];

  constructor(options: AxisOptions, bounds: Rectangle, labelSpace: LabelSpace) {
    super(options, bounds);
    this.#groups = readGroups(options.groups);
    this.#labelSpace = labelSpace;
    this.DataMin = 0;
    this.DataMax = this.#groups.leafCount - 1;
    const [startOffset, endOffset] = [options.startGroupOffset, options.endGroupOffset].map((offset = 0) =>
      Math.max(0, offset),
    );
    // Without offsets, the range runs from the center of the first leaf to that of the last. With
    // 5 leaves and offsets of 0.5, it is -0.5 to 4.5, so the outer leaves are completely visible.
    const { min = -(startOffset ?? 0), max = this.DataMax + (endOffset ?? 0), viewportMin, viewportMax } = options;
    const [from, to] = [options.viewportStartGroup, options.viewportEndGroup].map((id) => findLeaf(this.#groups, id));
    // An explicit viewport value wins over a group ID. An ID that matches no single leaf, such as
    // that of a group with several leaves, has no effect.
    this.MinValue = viewportMin ?? (from === undefined ? min : from - (startOffset ?? 0));
    this.MaxValue = viewportMax ?? (to === undefined ? max : to + (endOffset ?? 0));
    this.GlobalMin = Math.min(min, this.MinValue);
    this.GlobalMax = Math.max(max, this.MaxValue);
    this.#placeGroups();
    if (options.tickLabel?.rendered !== 'off' && this.#groups.leafCount > 0) this.#layOutLabels();
  }

  getMinExtent(): number {
    return 1;
  }

  getNumLevels(): number {
    return this.#groups.levels.length;
  }

  override getUnboundedCoordAt(value: number | undefined): number | undefined {
    if (value === undefined) return undefined;
    if (this.#unevenGroups) return this.#unevenGroups.getCoordAt(value);
    const span = this.MaxValue - this.MinValue;
    // A single group without offsets is in the middle.
    const ratio = span === 0 ? 0.5 : (value - this.MinValue) / span;
    return this.StartCoord + ratio * (this.EndCoord - this.StartCoord);
  }

  override getUnboundedValAt(coord: number | undefined): number | undefined {
    if (coord === undefined) return undefined;
    if (this.#unevenGroups) return this.#unevenGroups.getValAt(coord);
    const length = this.EndCoord - this.StartCoord;
    return this.MinValue + (length === 0 ? 0 : ((coord - this.StartCoord) / length) * (this.MaxValue - this.MinValue));
  }

  /** Returns the borders between the outermost groups, or their centers if the gridlines are at the labels. */
  getMajorTickCoords(): readonly number[] {
    const { leafCount } = this.#groups;
    // The border after the last leaf is at leafCount - 0.5. On a straight axis that is no border
    // between groups, so the lower limit drops it. On a circle, the last group meets the first one
    // there: with 5 leaves, 4.5 is below the limit 5, but not below 4.
    return this.#getTickCoords(0, this.Position === 'tangential' ? leafCount : leafCount - 1);
  }

  getMinorTickCoords(): readonly number[] {
    return this.#getTickCoords(1, this.#groups.leafCount - 1);
  }

  getLabelLevels(): readonly LabelLevel[] {
    return this.#labels;
  }

  /** Returns the borders between the groups of a level. Level 0 is the outermost. */
  getBorders(level: number): readonly number[] {
    const borders = (this.#groups.levels[level] ?? []).map(({ end }) => this.getCoordAt(end + 0.5));
    // Removes the end of the last group before filtering. In the other order, a real border would
    // be lost whenever that end has no coordinate.
    return borders.slice(0, -1).filter((coord) => coord !== undefined);
  }

  #getTickCoords(level: number, limit: number): readonly number[] {
    return (this.#groups.levels[level] ?? []).flatMap(({ start, end }) => {
      // For a group of the leaves 2 to 4, the center is 3 and the end border 4.5. The limit
      // applies to borders only.
      const value = this.Options._renderGridAtLabels ? (start + end) / 2 : end + 0.5;
      const coord = this.Options._renderGridAtLabels || value < limit ? this.getCoordAt(value) : undefined;
      return coord ?? [];
    });
  }

  #placeGroups(): void {
    const ratios = this.Options._groupWidthRatios ?? [];
    if (ratios.length < 2) return;
    this.#unevenGroups = new UnevenGroups(ratios, this.MinValue, this.MaxValue, this.StartCoord, this.EndCoord);
  }

  /**
   * Lays out the labels again if the first or last one needs space beyond the axis, which leaves less space for all.
   */
  #layOutLabels(): void {
    const { _startOverflow, _endOverflow, _isOverview } = this.Options;
    if (_startOverflow !== undefined || _endOverflow !== undefined)
      this.#applyOverflow(_startOverflow ?? 0, _endOverflow ?? 0);
    this.#labels = this.#createLevels();
    // Overflow from the options is final. It is measured here only for a horizontal axis with a
    // single level.
    const hasFixedOverflow = _startOverflow !== undefined || _endOverflow !== undefined || _isOverview;
    if (!this.isHorizontal() || this.getNumLevels() > 1 || hasFixedOverflow) return;
    const [start, end] = this.#findOverflow();
    if (start <= 0 && end <= 0) return;
    this.#applyOverflow(start, end);
    this.#labels = this.#createLevels();
  }

  #applyOverflow(start: number, end: number): void {
    this.setOverflow(start, end);
    // The uneven scale keeps the coordinates it was built with, so it must be rebuilt once the
    // ends of the axis have moved.
    this.#placeGroups();
  }

  #findOverflow(): readonly [start: number, end: number] {
    const [level] = this.#labels;
    const [first, last] = [level?.labels[0], level?.labels.at(-1)];
    if (!level || !first || !last) return [0, 0];
    const { measure } = this.#labelSpace;
    // Passes the rotation in place of the axis direction, to get the size of the label along the
    // axis instead of across it.
    const getHalfLength = (label: TickLabel) =>
      getLevelDepth({ isRotated: false, labels: [label] }, level.isRotated, measure) / 2;
    const [startBuffer, endBuffer] = this.getBuffers();
    const maxOverflow = Math.abs(this.EndCoord - this.StartCoord) / 4;
    // A label with a half length of 40 whose center is 25 from the end, with a buffer of 5, needs
    // 10 more pixels. The limit of a quarter of the axis length keeps long labels from using up
    // the axis.
    const getOverflow = (label: TickLabel, end: number, buffer: number) =>
      Math.min(maxOverflow, Math.max(0, getHalfLength(label) - Math.abs(label.coord - end) - Math.max(0, buffer)));
    return [getOverflow(first, this.StartCoord, startBuffer), getOverflow(last, this.EndCoord, endBuffer)];
  }

  /** If there is no space for all levels, shows the outer ones, which are more informative. */
  #createLevels(): readonly LabelLevel[] {
    const { levels } = this.#groups;
    const { measure, levelGap } = this.#labelSpace;
    const lineHeight = measure.getLineHeight(toStyle(this.Options.tickLabel?.style));
    const isHorizontal = this.isHorizontal();
    const labelLevels: LabelLevel[] = [];
    let { depth } = this.#labelSpace;
    for (const [index, spans] of levels.entries()) {
      const innerLevelCount = levels.length - 1 - index;
      // Keeps space for the inner levels: one line and a gap each if horizontal, otherwise an
      // equal share. With a depth of 90 and three levels on a vertical axis, the outermost
      // reserves 60 and gets 30.
      const reservedDepth = isHorizontal
        ? innerLevelCount * (lineHeight + levelGap)
        : (depth * innerLevelCount) / (innerLevelCount + 1);
      const level = this.#createLevel(spans, index, Math.max(lineHeight, depth - reservedDepth));
      const levelDepth = getLevelDepth(level, isHorizontal, measure);
      // The outermost level is kept even if it is too deep. The first other level that exceeds the
      // remaining depth by more than a pixel ends the loop, so the levels inside it are dropped
      // too.
      if (index > 0 && levelDepth > depth + 1) break;
      labelLevels.unshift(level);
      depth -= levelDepth + levelGap;
    }
    return labelLevels;
  }

  #createLevel(spans: readonly GroupSpan[], level: number, depth: number): LabelLevel {
    const isOnlyLevel = this.getNumLevels() === 1;
    const groups = this.#placeSpans(spans);
    if (groups.length === 0) return { isRotated: false, labels: [] };
    return layOutGroups(groups, {
      measure: this.#labelSpace.measure,
      depth,
      isHorizontal: this.isHorizontal(),
      isCircular: this.Position === 'tangential',
      mayRotate: this.Options.tickLabel?.rotation !== 'none',
      reach: this.getLabelSpan(),
      level,
      isOnlyLevel,
    });
  }

  /**
   * Centers the label of a partly visible group in its visible part. A single leaf has a label only if its center is
   * visible.
   */
  #placeSpans(spans: readonly GroupSpan[]): readonly PlacedGroup[] {
    const axisStyle = toStyle(this.Options.tickLabel?.style);
    const length = Math.abs(this.EndCoord - this.StartCoord);
    const placed: PlacedGroup[] = [];
    for (const span of spans) {
      const isLeaf = span.start === span.end;
      // Leaves keep their full range, so their labels don't move while they are partly visible.
      // Larger groups are clipped: the leaves 2 to 5 in a viewport from 3.2 to 8 give 3.2 to 5.5,
      // with the label at 4.35.
      const [from, to] = isLeaf
        ? [span.start - 0.5, span.end + 0.5]
        : [Math.max(span.start - 0.5, this.MinValue), Math.min(span.end + 0.5, this.MaxValue)];
      const middle = (from + to) / 2;
      if (from > to || middle < this.MinValue || middle > this.MaxValue) continue;
      // Uses unbounded coordinates because half of a leaf can be outside the viewport. The width
      // is 0 for a single group without offsets, which then gets the whole axis length.
      const width = Math.abs((this.getUnboundedCoordAt(to) ?? 0) - (this.getUnboundedCoordAt(from) ?? 0));
      // Groups without a style of their own share one style object, so the layout checks it only
      // once for wrapping.
      const style = span.style ? new CSSStyle().merge(axisStyle).merge(toStyle(span.style)) : axisStyle;
      const coord = this.getUnboundedCoordAt(middle) ?? 0;
      placed.push({ span, coord, width: width || length, style, isDrillable: this.#isDrillable(span) });
    }
    return placed;
  }

  #isDrillable({ record }: GroupSpan): boolean {
    const drilling = record?.drilling;
    // A setting of "on" or "off" on the group itself wins; anything else falls back to the axis
    // options.
    if (drilling === 'on' || drilling === 'off') return drilling === 'on';
    return this.Options.drilling === 'on' || this.Options.drilling === 'groupsOnly';
  }
}
