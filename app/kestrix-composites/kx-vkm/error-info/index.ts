import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type ErrorInfoProperties, errorInfoViewModel } from './viewModel.ts';
import './styles.css';

export type { ErrorInfoType } from './panels.ts';

/**
 * Replaces content that is empty or couldn't be loaded. Children, such as a button, appear below the message. Children
 * with the slot "title" or "message" replace these texts.
 */
export interface ErrorInfoElement extends HTMLElement, ErrorInfoProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-error-info': ErrorInfoElement;
  }
}

Composite.register('kx-vkm-error-info', { view, viewModel: errorInfoViewModel, metadata });
