import { unwrap } from 'kxs/kxobservable';
import { say } from '../../../../i18n/recordSummary.ts';
import type { CardContextualActionDetail, CardDetail, CardItem } from '../../card/cardTypes.ts';
import { emitEvent } from '../elementEvents.ts';
import { plainTextOf } from '../richText.ts';
import type { StripTitle } from './stripTypes.ts';

/** Maximum number of cards in a strip. "Show all" opens the full list. */
export const maxShownCards = 3;

interface TappedRow {
  readonly data: CardItem;
}

/** Base class of all strips. Emits the events of the cards again, with the title of the list. */
export abstract class Strip {
  readonly translate = say;

  constructor(protected readonly element: HTMLElement) {
    element.classList.add('kx-vkm-component');
  }

  abstract get title(): StripTitle | undefined;

  /** Returns the label of the button that opens a card. */
  readonly nameOf = (row: CardItem): unknown => {
    const { primaryItem } = row;
    const title = primaryItem && plainTextOf(primaryItem);
    const isMarkup = title !== unwrap(primaryItem?.value);
    return (isMarkup ? title : unwrap(row.ariaLabel) || title) || say('accessibility.OPEN_CARD');
  };

  cardStripItemClickHandler(_event: Event, { data: { itemKey } }: TappedRow): void {
    emitEvent(this.element, 'itemSelection', { itemKey, related: this.title });
  }

  contextualActionClickHandler({ detail }: CustomEvent<CardContextualActionDetail>): void {
    emitEvent(this.element, 'contextualActionSelection', { ...detail, related: this.title });
  }

  cardToggleFavorite(event: CustomEvent<CardDetail>): void {
    this.#toggle('toggleFavorite', event);
  }

  cardToggleTask(event: CustomEvent<CardDetail>): void {
    this.#toggle('toggleTask', event);
  }

  #toggle(type: string, event: CustomEvent<CardDetail>): void {
    event.stopPropagation();
    emitEvent(this.element, type, { itemKey: event.detail.itemKey, relatedObject: this.title });
  }
}
