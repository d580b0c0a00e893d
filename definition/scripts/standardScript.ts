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

/** A script that the app brings along. */
export interface StandardScript {
  readonly scriptId: string;
  readonly type: ObjectType;
  /** The collection whose items it is about. */
  readonly child?: string;
  readonly on: readonly Event[];
  /** Runs in the core's sandbox, which gives it `row`, `childRow`, `context`, `outcome` and `query`. */
  readonly content: string;
}

/** The scripts as the core takes them. Those of one event run in their order here. */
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
