import type { BaseOptions, DragOptions, DropOptions } from '../../plx/component/contract.ts';
import type { DragKind } from './dragKind.ts';

/** Whether a drag takes an item elsewhere, or makes it longer or shorter. */
export type DragChange = 'move' | 'resize';

export const getChange = (kind: DragKind): DragChange => (kind === 'move' ? 'move' : 'resize');

/** By which names the `dnd` options, and what travels with a drag, know the items of a component. */
export interface DndNames {
  readonly sources: Readonly<Record<DragChange, string>>;
  readonly target: string;
  readonly dataTypes: Readonly<Record<DragChange, string>>;
}

/** Adds what the component itself drags to what the application wants to be dragged, or accepted. */
function addDataTypes<Options extends DragOptions | DropOptions>(
  options: Options | undefined,
  types: readonly string[],
) {
  const own = options?.dataTypes ?? [];
  return { ...options, dataTypes: [...(typeof own === 'string' ? [own] : own), ...types] };
}

/** Lets the component accept its own items, besides what the application wants to be dragged and dropped. */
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
