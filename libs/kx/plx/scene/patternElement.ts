/*
 * Builds one square SVG tile for a `PatternFill`, which the browser repeats across the painted
 * area. The prefix of the pattern name selects the side of the tile, and the rest selects the path
 * of the motif. The background rectangle is appended before the motif, because SVG paints later
 * siblings on top.
 */
import { ColorUtils } from '../style/colorUtils.ts';
import type { PatternFill } from './patternFill.ts';
import { createElement, createWith, setAttribute, setAttributes } from './svgElements.ts';

const SMALL = 8;
const LARGE = 16;

/**
 * Path data by pattern name, for a tile with sides of `s` pixels. Lines extend beyond the tile to meet those of the
 * next one.
 */
const lines: Readonly<Record<string, (s: number) => string>> = {
  // With `s` = 8 this gives `M0,-4L12,8M-4,0L4,8`, two parallel lines exactly one tile apart
  // vertically, so each continues in the neighboring tiles without a gap.
  DiagonalLeft: (s) => `M0,${-s / 2}L${1.5 * s},${s}M${-s / 2},0L${s / 2},${s}`,
  DiagonalRight: (s) => `M${-s / 2},${s}L${s},${-s / 2}M0,${1.5 * s}L${1.5 * s},0`,
  Crosshatch: (s) => `M0,0L${s},${s}M${s},0L0,${s}`,
};

const areas: Readonly<Record<string, (s: number) => string>> = {
  Checker: (s) =>
    `M${s / 2},0L${s},0L${s},${s / 2}L${s / 2},${s / 2}ZM0,${s / 2}L${s / 2},${s / 2}L${s / 2},${s}L0,${s}Z`,
  Triangle: (s) => `M0,${s}L${s},0L${s},${s}Z`,
  Diamond: (s) => `M0,${s / 2}L${s / 2},0L${s},${s / 2}L${s / 2},${s}Z`,
};

const paintOf = (color: string) => ColorUtils.fixColorForPlatform(color)?.color;

export function createPatternElement(fill: PatternFill, id: string): SVGPatternElement {
  const name = fill.getPattern();
  // Anything without the prefix `small` gets the large side: `smallChecker` is 8 wide,
  // `largeChecker` and unknown names 16.
  const side = name.startsWith('small') ? SMALL : LARGE;
  const motif = name.replace(/^(small|large)/, '');
  const element = createElement('pattern', id);
  setAttributes(element, { x: 0, y: 0, width: side, height: side, patternUnits: 'userSpaceOnUse' });
  setAttribute(element, 'patternTransform', fill.getMatrix()?.toSvg());

  const background = fill.getBackgroundColor();
  // A fully transparent background would paint nothing, so its rectangle is left out.
  if (background && ColorUtils.getAlpha(background) !== 0) {
    element.append(createWith('rect', { width: side, height: side, fill: paintOf(background) }));
  }
  const color = paintOf(fill.getColor());
  const line = lines[motif]?.(side);
  const area = areas[motif]?.(side);
  if (line) element.append(createWith('path', { d: line, stroke: color, 'stroke-linecap': 'square', fill: 'none' }));
  if (area) element.append(createWith('path', { d: area, stroke: color, fill: color }));
  return element;
}
