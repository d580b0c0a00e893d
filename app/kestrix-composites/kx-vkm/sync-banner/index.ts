import { Composite } from 'kxs/kxcomposite';
import view from './view.html?raw';
import { syncBannerViewModel } from './viewModel.ts';
import 'kxs/kxprogress-bar';
import './styles.css';

declare global {
  interface HTMLElementTagNameMap {
    /** Follows the network and the store by itself, so it has no properties, methods or events. */
    'kx-vkm-sync-banner': HTMLElement;
  }
}

Composite.register('kx-vkm-sync-banner', { view, viewModel: syncBannerViewModel, metadata: {} });
