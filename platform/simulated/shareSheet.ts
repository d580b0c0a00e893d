/*
 * Simulates sharing by appending content and emails to one list on the control, in the order in
 * which they are shared. Nothing is shown to a user, so a share that doesn't fail always counts as
 * completed.
 */
import type { SharedContent, SharedMail, ShareSheet } from '../shareSheet.ts';
import type { Faults } from './faults.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

export class ShareSheetControl {
  /** Content that the user has shared, oldest first. Emails have recipients. */
  readonly shared: (SharedContent | SharedMail)[] = [];
}

export class SimulatedShareSheet implements ShareSheet {
  constructor(
    private readonly control: ShareSheetControl,
    private readonly run: Run,
    private readonly faults: Faults,
  ) {}

  share(content: SharedContent): Promise<boolean> {
    return perform(this.run, () => {
      // Comes before the push, so that nothing is recorded as shared if this throws.
      this.faults.before('shareSheet.share');
      this.control.shared.push(content);
      return true;
    });
  }

  mail(mail: SharedMail): Promise<boolean> {
    return perform(this.run, () => {
      this.faults.before('shareSheet.mail');
      this.control.shared.push(mail);
      return true;
    });
  }
}
