import type { BaseOptions, DragOptions, DropOptions } from '../../plx/component/contract.ts';
import type { DragKind } from './dragKind.ts';

/** Moving an item, or changing its start or end. */
export type DragChange = 'move' | 'resize';

export const getChange = (kind: DragKind): DragChange => (kind === 'move' ? 'move' : 'resize');

/** Names of a component's items in the `dnd` options, and in the data of a drag. */
export interface DndNames {
  readonly sources: Readonly<Record<DragChange, string>>;
  readonly target: string;
  readonly dataTypes: Readonly<Record<DragChange, string>>;
}

/** Adds the component's own data types to those of the application. */
function addDataTypes<Options extends DragOptions | DropOptions>(
  options: Options | undefined,
  types: readonly string[],
) {
  const ownTypes = options?.dataTypes ?? [];
  return { ...options, dataTypes: [...(typeof ownTypes === 'string' ? [ownTypes] : ownTypes), ...types] };
}

/** Lets users drag the component's own items and drop them on it, in addition to the application's settings. */
export function completeDnd<Dnd extends NonNullable<BaseOptions['dnd']>>(
  dnd: Dnd | undefined,
  { sources, target, dataTypes }: DndNames,
  abilities: Readonly<Record<DragChange, boolean>>,
) {
  if (!abilities.move && !abilities.resize) return dnd ?? {};
  const types = { move: abilities.move ? [dataTypes.move] : [], resize: abilities.resize ? [dataTypes.resize] : [] };
  const { drag, drop } = dnd ?? {};
  return {
    ...dnd,
    drag: {
      ...drag,
      [sources.move]: addDataTypes(drag?.[sources.move], types.move),
      [sources.resize]: addDataTypes(drag?.[sources.resize], types.resize),
    },
    drop: { ...drop, [target]: addDataTypes(drop?.[target], [...types.resize, ...types.move]) },
  };
}
