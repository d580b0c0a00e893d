import { Runtime } from 'vkcore';
import { askAboutConflicts } from '../dialogs/conflictQuestion.ts';
import { alertOnFailedScripts } from '../dialogs/failedScripts.ts';
import { describeAssumptions } from '../templates/assumptions.ts';
import { calculatePendingValues } from '../templates/calculatedValues.ts';
import { describeJointValues } from '../templates/jointValues.ts';
import { describeMethods } from '../templates/serverMethods.ts';
import { correctAccountTotals } from '../templates/values/pendingDeals.ts';
import './kx-vkm/ask-corvane/index.ts';
import './kx-vkm/sync-banner/index.ts';

/**
 * Starts the dialogs about conflicts and failed scripts. Importing this module also registers the banner and the dock,
 * whose elements are already on the start page.
 */
export function completeSignedInParts(): void {
  alertOnFailedScripts(Runtime.current);
  askAboutConflicts(Runtime.current);
  describeMethods(Runtime.current);
  describeJointValues(Runtime.current);
  describeAssumptions(Runtime.current);
  calculatePendingValues(Runtime.current);
  correctAccountTotals(Runtime.current);
}
