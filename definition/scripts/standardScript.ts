import type { ObjectType } from '../authoring/objectType.ts';

type Event =
  | 'onCreate'
  | 'onFetch'
  | 'onLoad'
  | 'onEdit'
  | 'onFieldValueChange'
  | 'beforeSave'
  | 'afterSave'
  | 'copyAccountAddress'
  | 'removeCopiedAccountAddress';

/** Script that is part of the app. */
export interface StandardScript {
  readonly scriptId: string;
  readonly type: ObjectType;
  /** Child collection whose items the script handles. */
  readonly child?: string;
  readonly on: readonly Event[];
  /** JavaScript that runs in the core's sandbox, which provides `row`, `childRow`, `context`, `outcome` and `query`. */
  readonly content: string;
}

/** Returns the scripts in the format of the core. Scripts for the same event run in this order. */
export const scriptsJson = (scripts: readonly StandardScript[]) => ({
  scripts: scripts.map(({ scriptId, content }) => ({ scriptId, content })),
  events: scripts.flatMap(({ scriptId, type, child, on }) =>
    on.map((event) => ({
      resource: type.name,
      event,
      ...(child && { child }),
      scripts: [{ scriptId, active: true, isStandard: true }],
    })),
  ),
});
