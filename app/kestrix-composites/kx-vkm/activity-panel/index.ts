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
  /** A selector for what scrolls the panel, with others. */
  scroller: string | undefined;
  /** Which past activities can be changed. */
  rights: EditRights | undefined;
}

/**
 * One of the two parts of an activity stream, below a heading that folds it. It tells its host by "openActivity",
 * "editActivity" and "tryAgain".
 */
export interface ActivityPanelElement extends HTMLElement, ActivityPanelProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-activity-panel': ActivityPanelElement;
  }
}

Composite.register('kx-vkm-activity-panel', { view, viewModel: ActivityPanelViewModel, metadata });
