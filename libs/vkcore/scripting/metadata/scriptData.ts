import { isObject } from '../../runtime/isObject.ts';

export interface Script {
  readonly scriptId: string;
  /** The text: Base64 in a download, ready to run once it is stored. */
  readonly content?: string | null;
}

/** One script among those that run at an event. */
export interface ScriptMetadata {
  readonly scriptId: string;
  readonly active: boolean;
  /** Whether it is one of the app's own. */
  readonly isStandard?: boolean;
  /** A first one "global" stands for all regions. */
  readonly assignedRegions?: readonly string[];
}

/** What runs at an event of a type's records, or of one of its child collections. */
export interface ScriptEvent {
  readonly resource: string;
  readonly event: string;
  readonly child?: string;
  readonly scripts: readonly ScriptMetadata[];
}

/** The scripts that a company wrote for itself, or the app's own. */
export interface ScriptData {
  readonly scripts: readonly Script[];
  readonly events?: readonly ScriptEvent[];
  /** Functions that all of the company's scripts share. */
  readonly utilityFunctions?: string | null;
}

const isScript = (value: unknown): value is Script =>
  isObject(value) && typeof value.scriptId === 'string' && typeof (value.content ?? '') === 'string';

const isEvent = (value: unknown): value is ScriptEvent =>
  isObject(value) && Array.isArray(value.scripts) && value.scripts.every(isScript);

/** Whether a document has the form of scripts. */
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
