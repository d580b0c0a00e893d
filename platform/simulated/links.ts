/*
 * Records the URLs that the app opens elsewhere, so that tests can check them; nothing is really
 * opened.
 */
import type { Links } from '../links.ts';
import type { Faults } from './faults.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

export class LinksControl {
  /** URLs that the app has opened in other apps, oldest first. */
  readonly opened: string[] = [];
}

export class SimulatedLinks implements Links {
  constructor(
    private readonly control: LinksControl,
    private readonly run: Run,
    private readonly faults: Faults,
  ) {}

  openExternal(url: string): Promise<void> {
    return perform(this.run, () => {
      // Comes before the recording, so a call that fails on request leaves no URL in `opened`.
      this.faults.before('links.openExternal');
      this.control.opened.push(url);
    });
  }
}
