import { Runtime } from 'vkcore';
import { askAboutConflicts } from '../dialogs/conflictQuestion.ts';
import { alertOnFailedScripts } from '../dialogs/failedScripts.ts';
import './kx-vkm/ask-corvane/index.ts';
import './kx-vkm/sync-banner/index.ts';

/** The start page holds the banner and the drawer beside every screen but the login. With this module they come alive. */
export function completeSignedInParts(): void {
  alertOnFailedScripts(Runtime.current);
  askAboutConflicts(Runtime.current);
}
