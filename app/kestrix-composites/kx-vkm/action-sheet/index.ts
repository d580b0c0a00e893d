import { Composite } from 'kxs/kxcomposite';
import type { SheetCallback, SheetChoice, SheetOptions } from '../../../dialogs/actionSheetOptions.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { actionSheetViewModel } from './viewModel.ts';
import '../../../shell/pageParts.css';
import './styles.css';

/** Sheet that slides up from the bottom with a list of choices. */
export interface ActionSheetElement extends HTMLElement {
  open<Choice extends SheetChoice>(
    items: readonly Choice[],
    callback?: SheetCallback<Choice>,
    description?: string,
    title?: string,
    options?: SheetOptions,
  ): void;
  /** Closes the sheet without calling the callback. */
  close(): void;
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-action-sheet': ActionSheetElement;
  }
}

Composite.register('kx-vkm-action-sheet', { view, viewModel: actionSheetViewModel, metadata });
