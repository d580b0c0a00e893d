import { Composite } from 'kxs/kxcomposite';
import type { model } from 'vkcore';
import type { RouterLocalStore } from '../../../shell/router.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { activityStreamViewModel } from './viewModel.ts';
import '../activity-panel/index.ts';
import '../error-info/index.ts';
import '../../../shell/pageParts.css';
import '../shared/styles.css';
import './styles.css';

/** What the sheet keeps in the state of its host's screen, beside what it reads there. */
export interface StreamState {
  /** The type of the record. */
  readonly objectName: string;
  streamListOpen?: boolean;
  streamListPosition?: { readonly streamListBodyTop: number; readonly streamListElementTop: number };
}

export interface ActivityStreamProperties {
  currentRow: model.Row | undefined;
  routerState: StreamState | undefined;
  currentStateId: string | undefined;
  localStore: RouterLocalStore | undefined;
  /** The sheet turns it off when the user closes it, and the host then takes it away. */
  showStreamList: boolean | undefined;
}

/** The latest activities of a record, in a sheet over its screen. It opens as soon as it is in the page. */
export interface ActivityStreamElement extends HTMLElement, ActivityStreamProperties {
  toggleActivities(): void;
  restoreActivities(): void;
  storeStreamListScrollPosition(): void;
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-activity-stream': ActivityStreamElement;
  }
}

Composite.register('kx-vkm-activity-stream', { view, viewModel: activityStreamViewModel, metadata });
