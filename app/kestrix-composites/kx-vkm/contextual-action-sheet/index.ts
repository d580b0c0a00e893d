import { Composite } from 'kxs/kxcomposite';
import type { ContextualSheetParams, MenuAction } from '../../../dialogs/contextualActionOptions.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { contextualActionSheetViewModel } from './viewModel.ts';
import './styles.css';

export type { ContextualSheetParams, MenuAction, PickedAction } from '../../../dialogs/contextualActionOptions.ts';

/** Menu of a card, which opens in the card's place. */
export interface ContextualActionSheetElement extends HTMLElement {
  /** Replaces the actions without opening the menu. */
  items: readonly MenuAction[] | undefined;
  open<Action extends MenuAction>(params: ContextualSheetParams<Action>): void;
  /** Closes the menu without calling the callback. Without a selection, the usage log counts the menu as canceled. */
  close(selection?: MenuAction): void;
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-contextual-action-sheet': ContextualActionSheetElement;
  }
}

Composite.register('kx-vkm-contextual-action-sheet', { view, viewModel: contextualActionSheetViewModel, metadata });
