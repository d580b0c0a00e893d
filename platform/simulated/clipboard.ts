/*
 * Reads and writes one shared text on behalf of a run, after giving a test the chance to make the
 * call fail.
 */
import type { Clipboard } from '../clipboard.ts';
import type { Faults } from './faults.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

/** Text on the clipboard, which other apps can also read and write. */
export class ClipboardStorage {
  text = '';
}

export class SimulatedClipboard implements Clipboard {
  constructor(
    private readonly storage: ClipboardStorage,
    private readonly run: Run,
    private readonly faults: Faults,
  ) {}

  readText(): Promise<string> {
    return perform(this.run, () => {
      this.faults.before('clipboard.readText');
      return this.storage.text;
    });
  }

  writeText(text: string): Promise<void> {
    return perform(this.run, () => {
      // Comes before the assignment, so that a write that fails on request leaves the old text in
      // place.
      this.faults.before('clipboard.writeText');
      this.storage.text = text;
    });
  }
}
