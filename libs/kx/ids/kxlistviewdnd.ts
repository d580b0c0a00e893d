export type { DndOption, DragDetail, DropDetail } from '../collections/dnd/dndOption.ts';
export type { DropPosition } from '../collections/dnd/dropPosition.ts';
export type { DndList } from '../collections/listview/dnd/hooks.ts';
export { ListViewDndContext } from '../collections/listview/dnd/listViewDndContext.ts';
