/*
 * Turns a gradient fill into a `linearGradient` element with one stop per color, which the caller
 * has to attach. With bounds, a line of length 1 is rotated, scaled and moved into place. Without
 * them, a listed angle sets the end points directly, and other angles rotate SVG's default line.
 */
import type { GradientFill } from './gradientFill.ts';
import { LinearGradientFill } from './gradientFill.ts';
import { createElement, createWith, setAttributes } from './svgElements.ts';

/** Start and end points of the gradient by angle, for angles that need no rotation. */
const endPoints: Readonly<Record<number, readonly [x1: string, y1: string, x2: string, y2: string]>> = {
  0: ['0%', '0%', '100%', '0%'],
  45: ['0%', '100%', '100%', '0%'],
  90: ['0%', '100%', '0%', '0%'],
  135: ['100%', '100%', '0%', '0%'],
  270: ['0%', '0%', '0%', '100%'],
};

export function createGradientElement(fill: GradientFill, id: string): SVGLinearGradientElement {
  const element = createElement('linearGradient', id);
  const alphas = fill.getAlphas();
  const stops = fill.getStops();
  for (const [index, color] of fill.getColors().entries()) {
    element.append(
      createWith('stop', {
        offset: `${(stops[index] ?? 0) * 100}%`,
        'stop-color': color || undefined,
        'stop-opacity': color ? alphas[index] : undefined,
      }),
    );
  }
  const angle = fill instanceof LinearGradientFill ? fill.getAngle() : 0;
  const rotation = `rotate(${angle === 0 ? 0 : -angle} .5 .5)`;
  const bounds = fill.getBounds();
  const line = endPoints[angle];
  if (bounds) {
    const [x, y, width, height] = bounds;
    const translation = x !== 0 || y !== 0 ? `translate(${x} ${y}) ` : '';
    // Applied from right to left. With bounds 10, 20, 100, 50 and angle 90, the line from (0, 0.5)
    // to (1, 0.5) first becomes (0.5, 1) to (0.5, 0), then (60, 70) to (60, 20).
    const gradientTransform = `${translation}scale(${width} ${height}) ${rotation}`;
    setAttributes(element, { gradientUnits: 'userSpaceOnUse', x1: 0, y1: 0.5, x2: 1, y2: 0.5, gradientTransform });
  } else if (line) {
    const [x1, y1, x2, y2] = line;
    setAttributes(element, { x1, y1, x2, y2 });
  } else {
    element.setAttribute('gradientTransform', rotation);
  }
  return element;
}
