import { Composite } from 'kxs/kxcomposite';
import { Config } from 'kxs/kxconfig';
import { syncBanner } from '../../../i18n/syncBanner.ts';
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

void Config.addStrings({ root: syncBanner });

Composite.register('kx-vkm-sync-banner', { view, viewModel: syncBannerViewModel, metadata: {} });
