interface CodeDetector {
  detect(picture: ImageBitmap): Promise<readonly { readonly rawValue: string }[]>;
}

declare global {
  /** Missing in many web views. In some others, it exists but doesn't support any format. */
  var BarcodeDetector: { new (): CodeDetector; getSupportedFormats(): Promise<readonly string[]> } | undefined;
}

/**
 * Sizes to try, as pixels of the longer side. The camera's full size takes seconds and doesn't improve the result.
 * Small codes need the second size.
 */
const sizesToTry = [800, 2000];

async function readQrCode(picture: ImageBitmap): Promise<string | undefined> {
  const { default: jsQR } = await import('jsqr');
  for (const size of sizesToTry) {
    const scale = Math.min(1, size / Math.max(picture.width, picture.height));
    const [width, height] = [Math.ceil(picture.width * scale), Math.ceil(picture.height * scale)];
    const canvas = new OffscreenCanvas(width, height).getContext('2d');
    if (!canvas) throw new Error('The picture cannot be drawn on a canvas');
    // Transparent pixels would otherwise count as black.
    canvas.fillStyle = 'white';
    canvas.fillRect(0, 0, width, height);
    canvas.drawImage(picture, 0, 0, width, height);
    const text = jsQR(canvas.getImageData(0, 0, width, height).data, width, height)?.data;
    if (text || scale === 1) return text;
  }
  return undefined;
}

/** Reads the code on a picture: all kinds that the web view supports, or only QR codes if it supports none. */
export async function readCode(file: Blob): Promise<string | undefined> {
  const picture = await createImageBitmap(file);
  try {
    const Detector = globalThis.BarcodeDetector;
    if (!Detector || (await Detector.getSupportedFormats()).length === 0) return await readQrCode(picture);
    const [code] = await new Detector().detect(picture);
    return code?.rawValue;
  } finally {
    picture.close();
  }
}
