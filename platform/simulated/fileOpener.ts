import type { FileOpener } from '../files/fileOpener.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

export class FileOpenerControl {
  /** Files that the app has opened in other apps, oldest first. */
  readonly opened: { readonly url: string; readonly contentType: string }[] = [];
  /** Whether the phone has an app that can open the files. */
  hasApp = true;
}

export class SimulatedFileOpener implements FileOpener {
  constructor(
    private readonly control: FileOpenerControl,
    private readonly run: Run,
  ) {}

  open(url: string, contentType: string): Promise<boolean> {
    return perform(this.run, () => {
      if (this.control.hasApp) this.control.opened.push({ url, contentType });
      return this.control.hasApp;
    });
  }
}
