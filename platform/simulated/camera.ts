import type { Camera, Photo, PhotoOptions } from '../camera.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

/** Answers in the user's place. Throw to refuse or to give up. */
export type PhotoAnswer = (options: PhotoOptions) => Photo;

/** What the user photographs or picks: nothing, unless the test says so. */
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
