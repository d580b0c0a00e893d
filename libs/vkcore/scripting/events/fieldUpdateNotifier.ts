import type { ScriptOutcome } from '../api/scriptOutcome.ts';

/** Learns what scripts do, while they do it. The key says where: see `notificationKeyOf`. */
export interface FieldUpdateNotifier {
  fieldUpdateValue(key: string, resource: string, attribute: string, value: unknown): void;
  fieldUpdateMandatory(key: string, resource: string, attribute: string, mandatory: boolean): void;
  fieldUpdateUpdatable(key: string, resource: string, attribute: string, updatable: boolean): void;
  fieldUpdateVisible(key: string, resource: string, attribute: string, visible: boolean): void;
  fieldUpdateDisplayType(key: string, resource: string, attribute: string, displayType: string): void;
  actionUpdateDisableAction(key: string, resource: string, action: string, disable: boolean): void;
  fieldUpdateChildRowAdded(key: string, resource: string, childName: string): void;
  fieldUpdateChildRowDeleted(key: string, resource: string, childName: string): void;
  updateScriptOutcome(key: string, outcome: ScriptOutcome): void;
}
