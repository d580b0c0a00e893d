import { Composite } from 'kxs/kxcomposite';
import type { ContextualSheetParams, MenuAction } from './contextualActionOptions.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { contextualActionSheetViewModel } from './viewModel.ts';
import './styles.css';

export type { ContextualSheetParams, MenuAction, PickedAction } from './contextualActionOptions.ts';

/** The menu of a card, which opens in its place. */
export interface ContextualActionSheetElement extends HTMLElement {
  /** Replaces the actions, and opens nothing. */
  items: readonly MenuAction[] | undefined;
  open<Action extends MenuAction>(params: ContextualSheetParams<Action>): void;
  /** Nobody gets an answer. Without a selection it counts as cancelled. */
  close(selection?: MenuAction): void;
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-contextual-action-sheet': ContextualActionSheetElement;
  }
}

Composite.register('kx-vkm-contextual-action-sheet', { view, viewModel: contextualActionSheetViewModel, metadata });
