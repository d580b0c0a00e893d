import { Composite } from 'kxs/kxcomposite';
import type { Activity } from '../activity-stream/feed/transformFeed.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { ActivityItemViewModel } from './viewModel.ts';
import '../shared/styles.css';
import './styles.css';

export interface ActivityItemProperties {
  item: Activity | undefined;
  /** It is still to be done, and says when. */
  isPending: boolean | undefined;
  /** The user may change what was logged. */
  isEditable: boolean | undefined;
}

/** One row of an activity stream. E-mails open in it. It tells its host by "openActivity" and "editActivity", with the item. */
export interface ActivityItemElement extends HTMLElement, ActivityItemProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-activity-item': ActivityItemElement;
  }
}

Composite.register('kx-vkm-activity-item', { view, viewModel: ActivityItemViewModel, metadata });
