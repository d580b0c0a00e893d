import type { Row } from '../model/row.ts';
import { Hook } from '../runtime/hook.ts';

/** Describes the event for which a company's business scripts run. */
export interface ScriptEvent {
  /** Key of the screen that caused the event. */
  readonly key: string;
  /** For example "onFetch" or "beforeSave". */
  readonly event: string;
  readonly row: Row;
  readonly resource: string;
  /** Name of the attribute that has changed. */
  readonly attribute?: string;
  /** The child item that the event is about. */
  readonly child?: { readonly name: string; readonly index: number } | undefined;
  /** The screen's request. */
  readonly request?: unknown;
}

/** Runs the scripts for an event, and returns the record with their changes. */
export const runScripts = new Hook<(scriptEvent: ScriptEvent) => Promise<Row>>(async ({ row }) => row);

/** Tells the user that the record is saved, but a script failed afterwards. The reason may be empty. */
export const reportScriptFailure = new Hook<(reason: string) => void>(() => {});
