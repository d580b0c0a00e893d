import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type PrimaryActionProperties, primaryActionViewModel } from './viewModel.ts';
import './styles.css';

/** Back button for a screen that has no header, or none yet. A tap emits "primaryHeaderAction". */
export type PrimaryActionElement = HTMLElement & PrimaryActionProperties;

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-primary-action': PrimaryActionElement;
  }
}

Composite.register('kx-vkm-primary-action', { view, viewModel: primaryActionViewModel, metadata });
