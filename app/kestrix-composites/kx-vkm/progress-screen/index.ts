import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type ProgressScreenProperties, progressScreenViewModel } from './viewModel.ts';
import 'kxs/kxbutton';
import 'kxs/kxprogress-bar';
import './styles.css';

/** Fills the screen during a long operation. Its button emits "cancelAction", and the host decides what to do. */
export type ProgressScreenElement = HTMLElement & ProgressScreenProperties;

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-progress-screen': ProgressScreenElement;
  }
}

Composite.register('kx-vkm-progress-screen', { view, viewModel: progressScreenViewModel, metadata });
