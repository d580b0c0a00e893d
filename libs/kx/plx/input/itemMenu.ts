import type { Displayable } from '../scene/displayable.ts';
import type { EventFactory } from './eventFactory.ts';

export type ItemMenuEvent = ReturnType<typeof EventFactory.newActionTooltipEvent>;

export interface ItemMenuEntry {
  readonly id: string;
  readonly text: string;
  /** Receives the node for which the menu was opened. */
  readonly listener: (event: { readonly target: Displayable | undefined }) => void;
}

/** Small menu that a drawing shows for a touched item. All components of a drawing share it. */
export interface ItemMenu {
  addMenuItem(entry: ItemMenuEntry): void;
  getMenuItems(): readonly ItemMenuEntry[];
  /** Removes all entries. */
  clearActionTooltip(): void;
  closeActionTooltip(): void;
  startActionPopupAtPosition(pageX: number, pageY: number, target: Displayable | undefined): void;
  addTooltipEventListener(type: ItemMenuEvent['type'], listener: (event: ItemMenuEvent) => void): void;
  removeTooltipEventListener(type: ItemMenuEvent['type'], listener: (event: ItemMenuEvent) => void): void;
}
