import type { FileUrls } from './files/fileUrls.ts';
import type { Files } from './files/index.ts';

export interface PhotoOptions {
  /** Whether to take a new photo or pick an existing one. */
  readonly source?: 'CAMERA' | 'PHOTOS';
  /** From 0 to 100. */
  readonly quality?: number;
  /** Recognizes text in the photo if the device can. */
  readonly shouldScanText?: boolean;
}

export interface Photo {
  /** The device's URL of the file. */
  readonly path: string;
  readonly recognizedText?: string;
  /** Metadata from the camera, such as `BrightnessValue`, if the device provides it. */
  readonly exif?: Readonly<Record<string, unknown>>;
}

export interface Camera {
  /** Rejects with "No image picked" if the user cancels. */
  getPhoto(options: PhotoOptions): Promise<Photo>;
  /** Records a video and returns the device's URL of its file. Rejects like `getPhoto`. */
  getVideo(): Promise<string>;
}

/** Opens the browser's file picker, which also offers the camera on phones. */
function pick(kind: 'image' | 'video', source: PhotoOptions['source']): Promise<File> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = `${kind}/*`;
  if (source === 'CAMERA') input.capture = 'environment';
  return new Promise((resolve, reject) => {
    const none = () => reject(new Error('No image picked'));
    input.oncancel = none;
    input.onchange = () => {
      const [file] = input.files ?? [];
      if (file) resolve(file);
      else none();
    };
    input.click();
  });
}

export class BrowserCamera implements Camera {
  constructor(
    private readonly files: Files,
    private readonly fileUrls: FileUrls,
  ) {}

  async getPhoto({ source }: PhotoOptions): Promise<Photo> {
    return { path: await this.#keep(await pick('image', source)) };
  }

  async getVideo(): Promise<string> {
    return this.#keep(await pick('video', 'CAMERA'));
  }

  async #keep(file: File): Promise<string> {
    const place = { root: 'temp', path: `${crypto.randomUUID()}/${file.name}` } as const;
    await this.files.write(place, file);
    return this.fileUrls.of(place);
  }
}
