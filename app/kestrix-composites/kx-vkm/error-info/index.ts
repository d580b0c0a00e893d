import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type ErrorInfoProperties, errorInfoViewModel } from './viewModel.ts';
import './styles.css';

export type { ErrorInfoType } from './panels.ts';

/**
 * Stands in the place of content that is empty or could not be loaded. Its children, such as a button to try again, show
 * below the message; those with the slot "title" or "message" replace these texts.
 */
export interface ErrorInfoElement extends HTMLElement, ErrorInfoProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-error-info': ErrorInfoElement;
  }
}

Composite.register('kx-vkm-error-info', { view, viewModel: errorInfoViewModel, metadata });
