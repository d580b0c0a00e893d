import type { SharedText, ShareSheet } from '../shareSheet.ts';
import type { Faults } from './faults.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

export class ShareSheetControl {
  /** What the user shared, oldest first. */
  readonly shared: SharedText[] = [];
}

export class SimulatedShareSheet implements ShareSheet {
  constructor(
    private readonly control: ShareSheetControl,
    private readonly run: Run,
    private readonly faults: Faults,
  ) {}

  share(content: SharedText): Promise<boolean> {
    return perform(this.run, () => {
      this.faults.before('shareSheet.share');
      this.control.shared.push(content);
      return true;
    });
  }
}
