import type { Management, ScreenPrivacyAction } from '../management.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

/** Acts as the company that manages the phone. */
export class ManagementControl {
  readonly values = new Map<string, string>();
  /** The app's requests for screen privacy, oldest first. */
  readonly screenActions: ScreenPrivacyAction[] = [];
}

export class SimulatedManagement implements Management {
  constructor(
    private readonly control: ManagementControl,
    private readonly run: Run,
  ) {}

  configValue(key: string): Promise<string | undefined> {
    return perform(this.run, () => this.control.values.get(key));
  }

  screenPrivacy(action: ScreenPrivacyAction): Promise<void> {
    return perform(this.run, () => {
      this.control.screenActions.push(action);
    });
  }
}
