import { LinearGradientFill } from '../../../plx/scene/gradientFill.ts';
import { SolidFill } from '../../../plx/scene/solidFill.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import type { MarkerType } from '../../../plx/shapes/simpleMarker.ts';
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { MarkerOptions } from '../timelineOptions.ts';

export interface MarkerLook {
  readonly shape: MarkerType;
  readonly scaleX: number;
  readonly scaleY: number;
}

const shapes: ReadonlyMap<string | undefined, MarkerType> = new Map([
  ['square', 'rectangle'],
  ['plus', 'plus'],
  ['diamond', 'diamond'],
  ['triangleUp', 'triangleUp'],
  ['triangleDown', 'triangleDown'],
]);

/** Vertical strips have no room for shapes. */
export function getMarkerLook(options: MarkerOptions, isVertical: boolean): MarkerLook {
  const isLowRectangle = !isVertical && options.markerSD === 'true';
  const { markerShape = isLowRectangle ? 'square' : undefined } = options;
  const { markerScaleX: scaleX = isLowRectangle ? 1.3 : 1, markerScaleY: scaleY = isLowRectangle ? 0.9 : 1 } = options;
  return { shape: isVertical ? 'rectangle' : (shapes.get(markerShape) ?? 'circle'), scaleX, scaleY };
}

/** Color of markers that don't define their own. */
const DEFAULT_COLOR = 'var(--series-5)';
/** Opacity in a horizontal strip. In a vertical one, markers are too small to be translucent. */
const DEFAULT_OPACITY = 0.75;

/** Amount by which a marker's color is lighter on one side, and darker on the other. */
const SHADE = 0.5;
/** Directions of the gradient in round markers and others, in degrees. */
const [ROUND_ANGLE, USUAL_ANGLE] = [250, 180];

export interface MarkerPaint {
  readonly fill: SolidFill | LinearGradientFill;
  readonly stroke: Stroke;
}

/**
 * Creates the paint for the markers of one strip. Markers that look the same share it, so that many of them cost no
 * more than a few.
 */
export class MarkerPaints {
  readonly #isVertical: boolean;
  readonly #paints = new Map<string, MarkerPaint>();

  constructor(isVertical: boolean) {
    this.#isVertical = isVertical;
  }

  get(options: MarkerOptions, isRound: boolean): MarkerPaint {
    const { markerFillColor, markerGradientFill, markerOpacity } = options;
    const color = markerFillColor ?? DEFAULT_COLOR;
    const opacity = markerOpacity ?? (this.#isVertical ? 1 : DEFAULT_OPACITY);
    const borderOpacity = markerFillColor === undefined && markerOpacity === undefined ? 1 : opacity;
    const isShaded = markerGradientFill === undefined && !Agent.isTouchDevice();
    const key = [isShaded, isRound, opacity, borderOpacity, color].join(' ');
    const cachedPaint = this.#paints.get(key);
    if (cachedPaint) return cachedPaint;
    const fill = isShaded ? createShadedFill(color, opacity, isRound) : new SolidFill(color, opacity);
    const paint = { fill, stroke: new Stroke(color, borderOpacity) };
    this.#paints.set(key, paint);
    return paint;
  }
}

function createShadedFill(color: string, opacity: number, isRound: boolean): LinearGradientFill {
  const colors = [ColorUtils.getBrighter(color, SHADE), color, ColorUtils.getDarker(color, SHADE)];
  const opacities = colors.map(() => opacity);
  return new LinearGradientFill(isRound ? ROUND_ANGLE : USUAL_ANGLE, colors, opacities);
}
