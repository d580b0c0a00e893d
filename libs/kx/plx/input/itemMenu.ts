import type { Displayable } from '../scene/displayable.ts';
import type { EventFactory } from './eventFactory.ts';

export type ItemMenuEvent = ReturnType<typeof EventFactory.newActionTooltipEvent>;

export interface ItemMenuEntry {
  readonly id: string;
  readonly text: string;
  /** Gets the node that the menu was opened for. */
  readonly listener: (event: { readonly target: Displayable | undefined }) => void;
}

/** The small menu that a drawing offers at a touched item. All components of a drawing share it. */
export interface ItemMenu {
  addMenuItem(entry: ItemMenuEntry): void;
  getMenuItems(): readonly ItemMenuEntry[];
  /** Takes the entries away. */
  clearActionTooltip(): void;
  closeActionTooltip(): void;
  startActionPopupAtPosition(pageX: number, pageY: number, target: Displayable | undefined): void;
  addTooltipEventListener(type: ItemMenuEvent['type'], listener: (event: ItemMenuEvent) => void): void;
  removeTooltipEventListener(type: ItemMenuEvent['type'], listener: (event: ItemMenuEvent) => void): void;
}
