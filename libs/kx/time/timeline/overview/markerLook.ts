import { LinearGradientFill } from '../../../plx/scene/gradientFill.ts';
import { SolidFill } from '../../../plx/scene/solidFill.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import type { MarkerType } from '../../../plx/shapes/simpleMarker.ts';
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { MarkerLook as GivenLook } from '../timelineOptions.ts';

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
export function getMarkerLook(given: GivenLook, isVertical: boolean): MarkerLook {
  const isUsual = !isVertical && given.markerSD === 'true';
  const { markerShape = isUsual ? 'square' : undefined } = given;
  const { markerScaleX: scaleX = isUsual ? 1.3 : 1, markerScaleY: scaleY = isUsual ? 0.9 : 1 } = given;
  return { shape: isVertical ? 'rectangle' : (shapes.get(markerShape) ?? 'circle'), scaleX, scaleY };
}

/** Color of markers that don't define their own. */
const DEFAULT_COLOR = 'var(--series-5)';
/** Opacity in a horizontal strip. In a vertical one, markers are too small to be translucent. */
const DEFAULT_OPACITY = 0.75;

/** Amount by which a marker's color is lighter on one side, and darker on the other. */
const SHADE = 0.5;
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

  get(given: GivenLook, isRound: boolean): MarkerPaint {
    const { markerFillColor, markerGradientFill, markerOpacity } = given;
    const color = markerFillColor ?? DEFAULT_COLOR;
    const opacity = markerOpacity ?? (this.#isVertical ? 1 : DEFAULT_OPACITY);
    const rimOpacity = markerFillColor === undefined && markerOpacity === undefined ? 1 : opacity;
    const isShaded = markerGradientFill === undefined && !Agent.isTouchDevice();
    const key = [isShaded, isRound, opacity, rimOpacity, color].join(' ');
    const known = this.#paints.get(key);
    if (known) return known;
    const fill = isShaded ? createShadedFill(color, opacity, isRound) : new SolidFill(color, opacity);
    const paint = { fill, stroke: new Stroke(color, rimOpacity) };
    this.#paints.set(key, paint);
    return paint;
  }
}

function createShadedFill(color: string, opacity: number, isRound: boolean): LinearGradientFill {
  const colors = [ColorUtils.getBrighter(color, SHADE), color, ColorUtils.getDarker(color, SHADE)];
  const opacities = colors.map(() => opacity);
  return new LinearGradientFill(isRound ? ROUND_ANGLE : USUAL_ANGLE, colors, opacities);
}
