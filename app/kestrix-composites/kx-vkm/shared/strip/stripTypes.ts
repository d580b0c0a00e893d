import type { Changeable } from '../../../../layout/layoutField.ts';
import type { TemplateItem } from '../../../../templates/templateItem.ts';
import type { CardContextualActionDetail, CardDetail, CardItem, CardSelectionDetail } from '../../card/cardTypes.ts';

/** Describes the list in a strip. Events return the same object, including members that only the host uses. */
export interface StripTitle {
  readonly name?: string | undefined;
  readonly label?: string | undefined;
  readonly labelSingular?: string | undefined;
  /** "M2M" if users add several existing records at a time. */
  readonly props?: { readonly relationship?: unknown };
  readonly count?: Changeable<number | undefined>;
  /** True if the server has more records than were counted. */
  readonly isCutOff?: Changeable<boolean>;
}

/** Reason why the content of a list isn't available. Empty if it is. */
export type StripLack = '' | 'waiting' | 'failed' | 'unknown';

export interface StripProperties<Item extends CardItem = CardItem> {
  /** Except in the chat, the strip itself moves the primary record, or the owner, to the front of this array. */
  items?: readonly Item[] | undefined;
  stripTitle?: StripTitle | undefined;
  cardType: string;
  showCreate?: boolean | undefined;
  /** True in a form, where a button below the cards adds another record. */
  isEdit?: boolean | undefined;
  hideCount?: boolean | undefined;
  /**
   * Reason why the records aren't available, which is shown instead of the count. If it's "failed", users can try
   * again.
   */
  lack?: StripLack | undefined;
  isChild?: boolean | undefined;
  /** "bot" in a message of the assistant. */
  mode?: string | undefined;
  allowSelection?: boolean | undefined;
  componentId?: string | undefined;
  typeItem?: string | undefined;
}

interface Related<Title> {
  readonly related: Title;
}

export type StripItemSelectionDetail<Title = StripTitle> = CardDetail & Related<Title>;
export type StripCardSelectionDetail<Title = StripTitle> = CardSelectionDetail & Related<Title>;
export type StripContextualActionDetail<Title = StripTitle> = CardContextualActionDetail & Related<Title>;

/** Detail of "toggleFavorite" and "toggleTask". */
export interface StripToggleDetail<Title = StripTitle> extends CardDetail<TemplateItem> {
  readonly relatedObject: Title;
}
