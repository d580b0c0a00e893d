import { Composite } from 'kxs/kxcomposite';
import type { Activity } from '../activity-stream/feed/transformFeed.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { ActivityItemViewModel } from './viewModel.ts';
import '../shared/styles.css';
import './styles.css';

export interface ActivityItemProperties {
  item: Activity | undefined;
  /** True if the activity isn't done yet. The row then shows when it's due or starts. */
  isPending: boolean | undefined;
  /** Whether the user may change the logged activity. */
  isEditable: boolean | undefined;
}

/**
 * Row of an activity stream. A tap on an email expands it within the row. Emits "openActivity" and "editActivity" with
 * the item.
 */
export interface ActivityItemElement extends HTMLElement, ActivityItemProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-activity-item': ActivityItemElement;
  }
}

Composite.register('kx-vkm-activity-item', { view, viewModel: ActivityItemViewModel, metadata });
