import { isEmpty, type Values } from '../../../templates/record.ts';
import type { SuggestionKey } from '../../../templates/suggestions/suggestionCards.ts';

export interface TaskCount {
  readonly value: number;
  readonly label: string;
  readonly valueClass: string;
}

export interface Appointment {
  readonly subject: string;
  readonly account: string;
  readonly location: string;
  readonly start: string;
  readonly end: string;
  /** Empty for today. */
  readonly day: string;
  readonly type: string;
  readonly typeIcon: string | undefined;
}

export interface News {
  readonly company: string;
  readonly headline: string;
  readonly url: string | undefined;
  /** The company's score and tier. */
  readonly standing: string;
  readonly source: string;
  readonly age: string;
}

/** What a card shows, all of it plain text. Each kind has some of the parts. */
export interface Card {
  readonly type: string;
  readonly icon?: string | undefined;
  readonly header: string;
  /** What a screen reader says of the whole. */
  readonly label: string;
  /** There is nothing to open, so the card takes no taps. */
  readonly noRecords?: boolean;
  readonly title?: string;
  readonly subtitle?: string;
  /** An amount above what it is, and beside that how many records there are. */
  readonly primary?: { readonly value: string | undefined; readonly label: string; readonly count: string };
  /** The amount as it should read, where that takes a look-up. The card is drawn before. */
  readonly lookUpAmount?: (() => Promise<string>) | undefined;
  readonly counts?: readonly TaskCount[];
  readonly appointment?: Appointment;
  readonly news?: News;
  /** The values of a report's row, and what there is to draw. */
  readonly chart?: { readonly report: Values; readonly items: readonly Values[] };
  /** Leads to all that the card shows the first of. */
  readonly link?: string;
  readonly itemKey?: SuggestionKey;
}

export const textOf = (value: unknown) => (isEmpty(value) ? '' : String(value));

export const listOf = (...texts: readonly string[]) => texts.filter(Boolean).join(', ');
