import { Runtime } from 'vkcore';

interface FoundCode {
  readonly rawValue: string;
}

type CodeDetector = new (options: {
  readonly formats: readonly string[];
}) => {
  detect(picture: ImageBitmap): Promise<readonly FoundCode[]>;
};

declare global {
  /** Missing in some web views. */
  var BarcodeDetector: CodeDetector | undefined;
}

export const canScan = (): boolean => globalThis.BarcodeDetector !== undefined;

/** The text of a QR code that the user takes a picture of. Empty when there is none on it. */
export async function scanLink(): Promise<string> {
  const { camera, files, fileUrls } = Runtime.current.platform;
  const place = fileUrls.place((await camera.getPhoto({ source: 'CAMERA' })).path);
  if (!place) return '';
  const picture = await createImageBitmap(await files.readBlob(place));
  await files.remove(place);
  const [code] = globalThis.BarcodeDetector
    ? await new globalThis.BarcodeDetector({ formats: ['qr_code'] }).detect(picture)
    : [];
  return code?.rawValue ?? '';
}
