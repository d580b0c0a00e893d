import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import type { ContextualSheetParams, MenuAction } from './options.ts';
import view from './view.html?raw';
import { contextualActionSheetViewModel } from './viewModel.ts';
import './styles.css';

export type { ContextualSheetParams, MenuAction, PickedAction } from './options.ts';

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
