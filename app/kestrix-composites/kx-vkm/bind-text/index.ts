import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type BindTextProperties, bindTextViewModel } from './viewModel.ts';
import '../shared/styles.css';
import './styles.css';

export type { ItemActionDetail } from './viewModel.ts';

/** Shows the value of a field according to its display type: as a link, a button, rich text or plain text. */
export interface BindTextElement extends HTMLElement, BindTextProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-bind-text': BindTextElement;
  }
}

Composite.register('kx-vkm-bind-text', { view, viewModel: bindTextViewModel, metadata });
