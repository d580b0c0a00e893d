import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type ProgressScreenProperties, progressScreenViewModel } from './viewModel.ts';
import 'kxs/kxbutton';
import 'kxs/kxprogress-bar';
import './styles.css';

/** Fills a screen while a long step runs. Its button raises "cancelAction"; what comes of that, the screen decides. */
export type ProgressScreenElement = HTMLElement & ProgressScreenProperties;

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-progress-screen': ProgressScreenElement;
  }
}

Composite.register('kx-vkm-progress-screen', { view, viewModel: progressScreenViewModel, metadata });
