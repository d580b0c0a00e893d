export interface GreyPicture {
  readonly width: number;
  readonly height: number;
  /** From 0 to 255, row by row. */
  readonly pixels: ArrayLike<number>;
}

export function toGrey({ width, height, data }: ImageData): GreyPicture {
  const pixels = new Uint8ClampedArray(width * height);
  for (let at = 0; at < pixels.length; at++) {
    const [red = 0, green = 0, blue = 0] = data.subarray(at * 4, at * 4 + 3);
    pixels[at] = 0.299 * red + 0.587 * green + 0.114 * blue;
  }
  return { width, height, pixels };
}

/** By how much neighbouring points differ where the picture is sharpest. Most of it is plain, so a thousandth decides. */
export function measureSharpness({ width, pixels }: GreyPicture): number {
  const counts = new Array<number>(256).fill(0);
  for (let at = 1; at < pixels.length; at++) {
    const step = at % width === 0 ? 0 : Math.abs((pixels[at] ?? 0) - (pixels[at - 1] ?? 0));
    counts[step] = (counts[step] ?? 0) + 1;
  }
  let left = pixels.length / 1000;
  return counts.findLastIndex((count) => {
    left -= count;
    return left <= 0;
  });
}
