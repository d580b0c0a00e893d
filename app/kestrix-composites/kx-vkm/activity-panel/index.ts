import { Composite } from 'kxs/kxcomposite';
import type { EditRights } from '../activity-stream/feed/activityActions.ts';
import type { ActivityFeed } from '../activity-stream/feed/activityFeed.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { ActivityPanelViewModel } from './viewModel.ts';
import 'kxs/kxstreamlist';
import '../activity-item/index.ts';
import './styles.css';

export interface ActivityPanelProperties {
  feed: ActivityFeed | undefined;
  label: string | undefined;
  /** Selector of the scrolling container that both panels of an activity stream share. */
  scroller: string | undefined;
  /** Types of past activities that the user may change. */
  rights: EditRights | undefined;
}

/** One of the two collapsible sections of an activity stream. Emits "openActivity", "editActivity" and "tryAgain". */
export interface ActivityPanelElement extends HTMLElement, ActivityPanelProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-activity-panel': ActivityPanelElement;
  }
}

Composite.register('kx-vkm-activity-panel', { view, viewModel: ActivityPanelViewModel, metadata });
