/*
 * Holds the actions that the strip displays, cut down by `buttonsToShow` when the element is
 * connected. The list is empty until then, and stays empty if `items` is missing. Four actions are
 * all shown, but of five only three.
 */
import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';
import type { MenuAction } from '../../../dialogs/contextualActionOptions.ts';
import { buttonsToShow } from './buttonsToShow.ts';

export interface CardButtonStripProperties {
  /** Read once, when the strip is added to the page. */
  items?: readonly MenuAction[] | undefined;
}

export class cardButtonStripViewModel implements ViewModel<CardButtonStripProperties> {
  readonly items = observable<readonly MenuAction[]>([]);

  constructor({ element }: ViewModelContext<CardButtonStripProperties>) {
    element.classList.add('kx-vkm-component');
  }

  connected({ properties }: ViewModelContext<CardButtonStripProperties>): void {
    this.items.value = buttonsToShow(properties.items ?? []);
  }
}
