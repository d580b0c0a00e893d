/** Hue in degrees from 0 to 360, saturation and lightness in percent, and opacity from 0 to 1. */
export interface HslColor {
  readonly h: number;
  readonly s: number;
  readonly l: number;
  readonly a?: number;
}

type Channels = readonly [red: number, green: number, blue: number, alpha: number];

let canvas: CanvasRenderingContext2D | null | undefined;

/** Reads any CSS color: a canvas converts it to "#rrggbb" or "rgba(r, g, b, a)". */
function parse(text: string): Channels {
  canvas ??= document.createElement('canvas').getContext('2d');
  if (canvas && CSS.supports('color', text)) {
    canvas.fillStyle = text;
    const serialized = String(canvas.fillStyle);
    const hexadecimal = /^#(..)(..)(..)$/.exec(serialized)?.slice(1);
    const [red, green, blue, alpha = 1] =
      hexadecimal?.map((channel) => Number.parseInt(channel, 16)) ?? serialized.match(/[\d.]+/g)?.map(Number) ?? [];
    if (red !== undefined && green !== undefined && blue !== undefined) return [red, green, blue, alpha];
  }
  throw new Error(`"${text}" is not a color.`);
}

function fromHsl({ h, s, l, a = 1 }: HslColor): Channels {
  const lightness = l / 100;
  const amplitude = (s / 100) * Math.min(lightness, 1 - lightness);
  const channel = (shift: number) => {
    const sector = (shift + h / 30) % 12;
    return Math.round(255 * (lightness - amplitude * Math.max(-1, Math.min(sector - 3, 9 - sector, 1))));
  };
  return [channel(0), channel(8), channel(4), a];
}

/** An opaque or translucent color. Two colors with the same channels have equal values. */
export class Color {
  static readonly BLACK = new Color({ h: 0, s: 0, l: 0 });

  readonly #channels: Channels;

  /** Throws if the text isn't a color. */
  constructor(color: string | HslColor) {
    this.#channels = typeof color === 'string' ? parse(color) : fromHsl(color);
  }

  getRed(): number {
    return this.#channels[0];
  }

  getGreen(): number {
    return this.#channels[1];
  }

  getBlue(): number {
    return this.#channels[2];
  }

  getAlpha(): number {
    return this.#channels[3];
  }

  toString(): string {
    return `rgba(${this.#channels.join(', ')})`;
  }

  valueOf(): string {
    return this.toString();
  }
}
