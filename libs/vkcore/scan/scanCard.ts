interface GreyPicture {
  readonly width: number;
  readonly height: number;
  /** From 0 to 255, row by row. */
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

/** By how much neighbouring points differ where the picture is sharpest. Most of it is plain, so a thousandth decides. */
function measureSharpness({ width, pixels }: GreyPicture): number {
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

/** Pixels along the longer side. More takes the engine longer and makes it no surer. */
const size = 2000;
/** Pixels along the shorter side, which a card's small print needs. */
const smallest = 400;
const sizeToJudge = 800;
const blurred = 24;

/** Quarter turns clockwise. */
export type Turn = 0 | 1 | 2 | 3;

/** Why a picture can have no text that is read. */
export type CardFault = { readonly kind: 'small'; readonly pixels: number } | { readonly kind: 'blurred' };

/** The photo of a card, as it is prepared for being read. To be closed. */
export class ScanCard {
  private constructor(private readonly picture: ImageBitmap) {}

  /** Upright as the camera was held. Fails on what is no picture. */
  static async open(photo: Blob): Promise<ScanCard> {
    return new ScanCard(await createImageBitmap(photo));
  }

  close(): void {
    this.picture.close();
  }

  async turn(turn: Turn): Promise<Blob> {
    return this.#draw(size, turn).canvas.convertToBlob({ type: 'image/png' });
  }

  /** Why there may be nothing to read. Many a bad picture is read all the same. */
  findFault(): CardFault | undefined {
    const { width, height } = this.picture;
    const pixels = Math.min(width, height);
    if (pixels < smallest) return { kind: 'small', pixels };
    const pen = this.#draw(sizeToJudge, 0);
    const drawn = pen.getImageData(0, 0, pen.canvas.width, pen.canvas.height);
    return measureSharpness(toGrey(drawn)) < blurred ? { kind: 'blurred' } : undefined;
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
