/*
 * Builds the card for one suggestion, or refills an existing one. Sales suggestions and
 * recommendations arrive in the same CardData shape, and the object type tells them apart. The
 * item key takes over the data for following the suggestion, while the template's fields and the
 * label take the texts.
 */
import { type Observable, observable } from 'kxs/kxobservable';
import { say } from '../../i18n/cards.ts';
import type { Values } from '../record.ts';
import { fieldsOf, fillFields, type ItemTemplate, makeItem, type TemplateItem } from '../templateItem.ts';
import { noLists } from '../values/listsOfValues.ts';
import { write } from '../values/liveValue.ts';

/** Texts of a suggestion, and the data needed to follow it. */
export interface CardData {
  readonly subject: string;
  readonly reason: string;
  /**
   * Becomes `value` in the item key, by which recommendations are recognized as already shown.
   */
  readonly key: unknown;
  /** Type of the record to create or update, and the values for it. */
  readonly userActionResource: string | undefined;
  readonly userActionData: Values | undefined;
  /** The suggestion as sent by the server. */
  readonly suggestionRow: unknown;
  readonly sourceType?: unknown;
  readonly position?: unknown;
}

/**
 * The flag tells code that receives a key which of the two sources it came from.
 */
type Origin = { readonly salesSuggestions: true } | { readonly recommendations: true };

export type SuggestionKey = Origin &
  Pick<CardData, 'userActionResource' | 'userActionData' | 'suggestionRow'> & {
    readonly name: 'SalesSuggestionId' | 'RecommendationId';
    readonly value: unknown;
  };

/** Card whose key contains all the data needed to follow the suggestion. */
export interface SuggestionCard extends Omit<TemplateItem, 'itemKey'> {
  readonly itemKey: Observable<SuggestionKey>;
  readonly salesSuggestions?: true;
}

type SuggestionType = 'salesSuggestions' | 'recommendations';

/**
 * Copies the properties by name, so the texts, source type and position stay out of the key.
 */
export function getSuggestionItemKey(data: CardData, objectType: SuggestionType): SuggestionKey {
  const { key: value, userActionResource, userActionData, suggestionRow } = data;
  const keyData = { value, userActionResource, userActionData, suggestionRow };
  return objectType === 'salesSuggestions'
    ? { name: 'SalesSuggestionId', ...keyData, salesSuggestions: true }
    : { name: 'RecommendationId', ...keyData, recommendations: true };
}

export function fillSuggestion(
  current: SuggestionCard | undefined,
  template: ItemTemplate,
  data: CardData,
  objectType: SuggestionType,
): SuggestionCard {
  // Also decides whether a new card gets the `salesSuggestions` flag: spreading false adds no
  // property, so cards for recommendations lack it.
  const isSales = objectType === 'salesSuggestions';
  const key = getSuggestionItemKey(data, objectType);
  const card = current ?? {
    ...makeItem(template),
    itemKey: observable(key),
    ...(isSales && { salesSuggestions: true as const }),
  };
  // Needed for a reused card, whose key still belongs to the suggestion it showed before. For a
  // new card this writes the same key again.
  card.itemKey.value = key;
  const values = { ...data, type: say('labels.RECOMMENDED_ACTION') };
  fillFields(fieldsOf(card), { objectType, values, lovs: noLists });
  card.ariaLabel = write(card.ariaLabel, data.subject);
  return card;
}
