import type { Color, HslColor } from '../../locale/color/color.ts';

export type Components = Required<HslColor>;

/** Returns a hue and saturation of 0 for grays. */
export function toComponents(color: Color): Components {
  const [red, green, blue] = [color.getRed() / 255, color.getGreen() / 255, color.getBlue() / 255];
  const [min, max] = [Math.min(red, green, blue), Math.max(red, green, blue)];
  const [range, sum] = [max - min, max + min];
  const [l, a] = [(sum / 2) * 100, color.getAlpha()];
  if (range === 0) return { h: 0, s: 0, l, a };
  const sector =
    max === red
      ? (green - blue) / range + (green < blue ? 6 : 0)
      : max === green
        ? (blue - red) / range + 2
        : (red - green) / range + 4;
  return { h: sector * 60, s: (range / (sum > 1 ? 2 - sum : sum)) * 100, l, a };
}

/** Position in the area, in pixels from its upper left corner. */
export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Area {
  readonly width: number;
  readonly height: number;
}

const clamp = (value: number, end: number) => Math.min(Math.max(value, 0), end);

/** Saturation increases from left to right, lightness from bottom to top. */
export function toShade({ x, y }: Point, { width, height }: Area): Pick<Components, 's' | 'l'> {
  const [right, bottom] = [Math.max(1, width - 1), Math.max(1, height - 1)];
  return { s: (clamp(x, right) / right) * 100, l: 100 - (clamp(y, bottom) / bottom) * 100 };
}

export function toPoint({ s, l }: Pick<Components, 's' | 'l'>, { width, height }: Area): Point {
  return { x: (s / 100) * Math.max(1, width - 1), y: (1 - l / 100) * Math.max(1, height - 1) };
}

/** Returns the position that a key moves the thumb to, in any reading direction. Undefined for other keys. */
export function pointForKey(key: string, { x, y }: Point, { width, height }: Area, step: number): Point | undefined {
  switch (key) {
    case 'ArrowDown':
      return { x, y: y + step };
    case 'ArrowUp':
      return { x, y: y - step };
    case 'ArrowRight':
      return { x: x + step, y };
    case 'ArrowLeft':
      return { x: x - step, y };
    case 'Home':
      return { x: 0, y: 0 };
    case 'End':
      return { x: width, y: height };
    case 'PageUp':
      return { x, y: 0 };
    case 'PageDown':
      return { x, y: height };
    default:
      return undefined;
  }
}

/** Speeds up the thumb when a key is held. */
export class KeyAcceleration {
  #startTime: number | undefined;
  #count = 0;

  /** Returns the distance for the next key event, in pixels. */
  next(time: number): 1 | 3 {
    this.#startTime ??= time;
    this.#count += 1;
    return time - this.#startTime > 1400 || this.#count > 25 ? 3 : 1;
  }

  end(): void {
    this.#startTime = undefined;
    this.#count = 0;
  }
}
