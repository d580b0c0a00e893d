import type { Camera, Photo, PhotoOptions } from '../camera.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

/** Answers in place of the user. Throw to refuse or cancel. */
export type PhotoAnswer = (options: PhotoOptions) => Photo;

/** Sets what the user photographs or picks. By default, the user cancels. */
export class CameraControl {
  #answer: PhotoAnswer | undefined;

  answer(answer: PhotoAnswer | undefined): void {
    this.#answer = answer;
  }

  take(options: PhotoOptions): Photo {
    if (!this.#answer) throw new Error('No image picked');
    return this.#answer(options);
  }
}

export class SimulatedCamera implements Camera {
  constructor(
    private readonly control: CameraControl,
    private readonly run: Run,
  ) {}

  getPhoto(options: PhotoOptions): Promise<Photo> {
    return perform(this.run, () => this.control.take(options));
  }

  getVideo(): Promise<string> {
    return perform(this.run, () => this.control.take({ source: 'CAMERA' }).path);
  }
}
