/*
 * Defines how the effects of a running script are reported, one method for each sort of effect.
 * The methods return nothing, so a script gets no reply from a notifier.
 */
import type { ScriptOutcome } from '../api/scriptOutcome.ts';

/** Receives the effects of scripts while they run. `notificationKeyOf` explains the keys. */
export interface FieldUpdateNotifier {
  /**
   * `attribute` may be a path such as "Contacts.Name", which refers to a field of a child item.
   */
  fieldUpdateValue(key: string, resource: string, attribute: string, value: unknown): void;
  fieldUpdateMandatory(key: string, resource: string, attribute: string, mandatory: boolean): void;
  fieldUpdateUpdatable(key: string, resource: string, attribute: string, updatable: boolean): void;
  fieldUpdateVisible(key: string, resource: string, attribute: string, visible: boolean): void;
  fieldUpdateDisplayType(key: string, resource: string, attribute: string, displayType: string): void;
  actionUpdateDisableAction(key: string, resource: string, action: string, disable: boolean): void;
  /**
   * Names only the list of children, not the row that was added.
   */
  fieldUpdateChildRowAdded(key: string, resource: string, childName: string): void;
  fieldUpdateChildRowDeleted(key: string, resource: string, childName: string): void;
  updateScriptOutcome(key: string, outcome: ScriptOutcome): void;
}
