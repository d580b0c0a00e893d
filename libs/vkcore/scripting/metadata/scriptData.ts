import { isObject } from '../../runtime/isObject.ts';

export interface Script {
  readonly scriptId: string;
  /** Text of the script. Downloads contain it in Base64, the device stores it ready to run. */
  readonly content?: string | null;
}

/** A script that runs at an event. */
export interface ScriptMetadata {
  readonly scriptId: string;
  readonly active: boolean;
  /** True for the app's own scripts. */
  readonly isStandard?: boolean;
  /** If the first one is "global", the script applies to all regions. */
  readonly assignedRegions?: readonly string[];
}

/** The scripts for an event of a type's records, or of one of its child collections. */
export interface ScriptEvent {
  readonly resource: string;
  readonly event: string;
  readonly child?: string;
  readonly scripts: readonly ScriptMetadata[];
}

/** The scripts of a company, or the app's own. */
export interface ScriptData {
  readonly scripts: readonly Script[];
  readonly events?: readonly ScriptEvent[];
  /** Functions that all scripts of the company can call. */
  readonly utilityFunctions?: string | null;
}

const isScript = (value: unknown): value is Script =>
  isObject(value) && typeof value.scriptId === 'string' && typeof (value.content ?? '') === 'string';

const isEvent = (value: unknown): value is ScriptEvent =>
  isObject(value) && Array.isArray(value.scripts) && value.scripts.every(isScript);

/** Whether a document has the format of scripts. */
export function isScriptData(value: unknown): value is ScriptData {
  if (!isObject(value)) return false;
  const { scripts, events = [], utilityFunctions } = value;
  return (
    Array.isArray(scripts) &&
    scripts.every(isScript) &&
    Array.isArray(events) &&
    events.every(isEvent) &&
    typeof (utilityFunctions ?? '') === 'string'
  );
}
