import type { Row } from '../model/row.ts';
import { Hook } from '../runtime/hook.ts';

/** What a company's business scripts are told of the moment that they run at. */
export interface ScriptMoment {
  /** Under which the screen asked. */
  readonly key: string;
  /** Such as "onFetch" or "beforeSave". */
  readonly event: string;
  readonly row: Row;
  readonly resource: string;
  /** The attribute that has changed. */
  readonly attribute?: string;
  /** The item of a child collection that it is about. */
  readonly child?: { readonly name: string; readonly index: number } | undefined;
  /** What the screen had asked for. */
  readonly request?: unknown;
}

/** Runs the scripts of a moment, and returns the record as they leave it. */
export const runScripts = new Hook<(moment: ScriptMoment) => Promise<Row>>(async ({ row }) => row);

/** Tells the user that a record is saved, but that a script has failed after that. It may have given no reason. */
export const reportScriptFailure = new Hook<(reason: string) => void>(() => {});
