import { measureSharpness, toGrey } from './sharpness.ts';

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
