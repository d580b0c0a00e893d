import { getUniqueId } from '../../elements/uniqueId.ts';
import type { ListHost } from './listHost.ts';
import type { ListItem } from './listItems.ts';

/** Tells screen reader users how many cards an arrow key skipped. */
export class SkippedItems {
  readonly #message = document.createElement('div');

  constructor(private readonly host: ListHost) {}

  /**
   * Call this before the item gets the focus, because screen readers read the label then. The label is removed when the
   * user leaves the item.
   */
  label({ focusElement }: ListItem, count: number): void {
    if (count === 0) return;
    const message = this.#message;
    message.id ||= getUniqueId();
    message.className = 'kx-helper-hidden-accessible';
    message.textContent = this.host.translate('accessibleNavigateSkipItems', { numSkip: count });
    if (!message.isConnected) this.host.root.append(message);
    focusElement.id ||= getUniqueId();
    focusElement.setAttribute('aria-labelledby', `${message.id} ${focusElement.id}`);
  }
}
