import type { Displayable } from '../../../plx/scene/displayable.ts';

/** A shape, or a group of shapes, that represents an item and shows its state. */
export interface ItemShape extends Displayable {
  setSelected(isSelected: boolean): void;
  showHoverEffect(): void;
  hideHoverEffect(): void;
}

export const isItemShape = (node: Displayable): node is ItemShape => 'setSelected' in node && 'showHoverEffect' in node;
