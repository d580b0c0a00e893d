import { LinearGradientFill } from '../../../plx/scene/gradientFill.ts';
import { SolidFill } from '../../../plx/scene/solidFill.ts';
import type { MarkerType } from '../../../plx/shapes/simpleMarker.ts';
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import type { MarkerLook as GivenLook } from '../options.ts';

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

/** Strips beside a vertical timeline have no room for shapes. */
export function getMarkerLook(given: GivenLook, isVertical: boolean): MarkerLook {
  const isUsual = !isVertical && given.markerSD === 'true';
  const { markerShape = isUsual ? 'square' : undefined } = given;
  const { markerScaleX: scaleX = isUsual ? 1.3 : 1, markerScaleY: scaleY = isUsual ? 0.9 : 1 } = given;
  return { shape: isVertical ? 'rectangle' : (shapes.get(markerShape) ?? 'circle'), scaleX, scaleY };
}

/** By how much the colour of a marker is lighter on one side, and darker on the other. */
const SHADE = 0.5;
const [ROUND_ANGLE, USUAL_ANGLE] = [250, 180];

/** The fills of one strip. Markers of the same colour share theirs, so that many of them cost no more than a few. */
export class MarkerFills {
  readonly #fills = new Map<string, SolidFill | LinearGradientFill>();

  get(color: string, isRound: boolean, isShaded: boolean): SolidFill | LinearGradientFill {
    const key = `${isShaded} ${isRound} ${color}`;
    const fill = this.#fills.get(key) ?? createFill(color, isRound, isShaded);
    this.#fills.set(key, fill);
    return fill;
  }
}

function createFill(color: string, isRound: boolean, isShaded: boolean): SolidFill | LinearGradientFill {
  if (!isShaded) return new SolidFill(color);
  const colors = [ColorUtils.getBrighter(color, SHADE), color, ColorUtils.getDarker(color, SHADE)];
  return new LinearGradientFill(isRound ? ROUND_ANGLE : USUAL_ANGLE, colors);
}
