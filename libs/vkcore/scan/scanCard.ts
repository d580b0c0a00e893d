interface GreyPicture {
  readonly width: number;
  readonly height: number;
  /** Brightness from 0 to 255, row by row. */
  readonly pixels: ArrayLike<number>;
}

function toGrey({ width, height, data }: ImageData): GreyPicture {
  const pixels = new Uint8ClampedArray(width * height);
  for (let at = 0; at < pixels.length; at++) {
    const [red = 0, green = 0, blue = 0] = data.subarray(at * 4, at * 4 + 3);
    pixels[at] = 0.299 * red + 0.587 * green + 0.114 * blue;
  }
  return { width, height, pixels };
}

/**
 * Returns the contrast between neighboring pixels where the picture is sharpest. Most of a card is plain, so only the
 * sharpest thousandth of the pixels counts.
 */
function measureSharpness({ width, pixels }: GreyPicture): number {
  const counts = new Array<number>(256).fill(0);
  for (let at = 1; at < pixels.length; at++) {
    const step = at % width === 0 ? 0 : Math.abs((pixels[at] ?? 0) - (pixels[at - 1] ?? 0));
    counts[step] = (counts[step] ?? 0) + 1;
  }
  let remaining = pixels.length / 1000;
  return counts.findLastIndex((count) => {
    remaining -= count;
    return remaining <= 0;
  });
}

/**
 * Maximum length of the longer side, in pixels. The engine takes longer for larger pictures, without better results.
 */
const maxLongSide = 2000;
/** Minimum length of the shorter side, in pixels. Otherwise a card's small print can't be read. */
const minShortSide = 400;
const sharpnessTestSize = 800;
const minSharpness = 24;

/** Quarter turns clockwise. */
export type Turn = 0 | 1 | 2 | 3;

/** Reason why the text of a picture may be unreadable. */
export type CardFault = { readonly kind: 'small'; readonly pixels: number } | { readonly kind: 'blurred' };

/** Prepares the photo of a card for text recognition. Call `close` when you no longer need it. */
export class ScanCard {
  private constructor(private readonly picture: ImageBitmap) {}

  /** Opens the photo in the orientation in which the camera was held. Rejects if it isn't a picture. */
  static async open(photo: Blob): Promise<ScanCard> {
    return new ScanCard(await createImageBitmap(photo));
  }

  close(): void {
    this.picture.close();
  }

  async turn(turn: Turn): Promise<Blob> {
    return this.#draw(maxLongSide, turn).canvas.convertToBlob({ type: 'image/png' });
  }

  /** Returns why the text may be unreadable. Many faulty pictures can be read anyway. */
  findFault(): CardFault | undefined {
    const { width, height } = this.picture;
    const pixels = Math.min(width, height);
    if (pixels < minShortSide) return { kind: 'small', pixels };
    const pen = this.#draw(sharpnessTestSize, 0);
    const drawn = pen.getImageData(0, 0, pen.canvas.width, pen.canvas.height);
    return measureSharpness(toGrey(drawn)) < minSharpness ? { kind: 'blurred' } : undefined;
  }

  #draw(longest: number, turn: Turn): OffscreenCanvasRenderingContext2D {
    const scale = Math.min(1, longest / Math.max(this.picture.width, this.picture.height));
    const [width, height] = [Math.ceil(this.picture.width * scale), Math.ceil(this.picture.height * scale)];
    const isUpright = turn % 2 === 0;
    const pen = new OffscreenCanvas(isUpright ? width : height, isUpright ? height : width).getContext('2d');
    if (!pen) throw new Error('The picture cannot be drawn');
    pen.translate(pen.canvas.width / 2, pen.canvas.height / 2);
    pen.rotate((turn * Math.PI) / 2);
    pen.drawImage(this.picture, -width / 2, -height / 2, width, height);
    return pen;
  }
}
