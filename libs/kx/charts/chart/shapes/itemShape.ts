import type { Displayable } from '../../../plx/scene/displayable.ts';

/** What stands for an item and shows how it is: one shape, or a group of them that belong together. */
export interface ItemShape extends Displayable {
  setSelected(isSelected: boolean): void;
  showHoverEffect(): void;
  hideHoverEffect(): void;
}

export const isItemShape = (node: Displayable): node is ItemShape => 'setSelected' in node && 'showHoverEffect' in node;
