import { unwrap } from 'kxs/kxobservable';
import { say as cardsTexts } from '../../../../i18n/cards.ts';
import { say as recordSummaryTexts } from '../../../../i18n/recordSummary.ts';
import { either } from '../../../../i18n/translate.ts';
import type { CardContextualActionDetail, CardDetail, CardItem } from '../../card/cardTypes.ts';
import { raise } from '../elementEvents.ts';
import { wordsOf } from '../richText.ts';
import type { StripTitle } from './stripTypes.ts';

const say = either(cardsTexts, recordSummaryTexts);

/** A strip shows no more cards than this, and offers the rest behind "Show all". */
export const shownRows = 3;

interface TappedRow {
  readonly data: CardItem;
}

/** What all strips have in common: they pass on the events of their cards, and say which list those come from. */
export abstract class Strip {
  readonly translate = say;

  constructor(protected readonly element: HTMLElement) {
    element.classList.add('kx-vkm-component');
  }

  abstract get title(): StripTitle | undefined;

  /** For the button that opens a card. */
  readonly nameOf = (row: CardItem): unknown => {
    const { primaryItem } = row;
    const title = primaryItem && wordsOf(primaryItem);
    const isMarkup = title !== unwrap(primaryItem?.value);
    return (isMarkup ? title : unwrap(row.ariaLabel) || title) || say('accessibility.OPEN_CARD');
  };

  cardStripItemClickHandler(_event: Event, { data: { itemKey } }: TappedRow): void {
    raise(this.element, 'itemSelection', { itemKey, related: this.title });
  }

  contextualActionClickHandler({ detail }: CustomEvent<CardContextualActionDetail>): void {
    raise(this.element, 'contextualActionSelection', { ...detail, related: this.title });
  }

  cardToggleFavorite(event: CustomEvent<CardDetail>): void {
    this.#toggle('toggleFavorite', event);
  }

  cardToggleTask(event: CustomEvent<CardDetail>): void {
    this.#toggle('toggleTask', event);
  }

  #toggle(type: string, event: CustomEvent<CardDetail>): void {
    event.stopPropagation();
    raise(this.element, type, { itemKey: event.detail.itemKey, relatedObject: this.title });
  }
}
