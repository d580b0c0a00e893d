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

/** The part of the host screen's state that the sheet reads and updates. */
export interface StreamState {
  /** Type of the record. */
  readonly objectName: string;
  streamListOpen?: boolean;
  streamListPosition?: { readonly streamListBodyTop: number; readonly streamListElementTop: number };
}

export interface ActivityStreamProperties {
  currentRow: model.Row | undefined;
  routerState: StreamState | undefined;
  currentStateId: string | undefined;
  localStore: RouterLocalStore | undefined;
  /** The sheet sets this to false when the user closes it. The host then removes the sheet. */
  showStreamList: boolean | undefined;
}

/** Sheet with a record's latest activities. Opens as soon as it's added to the page. */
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
