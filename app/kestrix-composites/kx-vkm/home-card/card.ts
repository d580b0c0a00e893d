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
  /** Type and location. Next to its icon, the type "Call" on its own would look like a button. */
  readonly details: string;
  readonly typeIcon: string | undefined;
  readonly start: string;
  readonly end: string;
  /** Empty for today. */
  readonly day: string;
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

/** Content of a card, as plain text. Each type of card has some of these members. */
export interface Card {
  readonly type: string;
  readonly icon?: string | undefined;
  readonly header: string;
  /** Text with which screen readers describe the whole card. */
  readonly label: string;
  /** True if there's nothing to open, so that the card ignores taps. */
  readonly noRecords?: boolean;
  readonly title?: string;
  readonly subtitle?: string;
  /** An amount, its label, and the number of records. */
  readonly primary?: { readonly value: string | undefined; readonly label: string; readonly count: string };
  /** Looks up the formatted amount, while the card is already shown. */
  readonly lookUpAmount?: (() => Promise<string>) | undefined;
  readonly counts?: readonly TaskCount[];
  readonly appointment?: Appointment;
  readonly news?: News;
  /** Values of the report's row, and the data to draw. */
  readonly chart?: { readonly report: Values; readonly items: readonly Values[] };
  /** Text of the link that opens all records. */
  readonly link?: string;
  readonly itemKey?: SuggestionKey;
}

export const textOf = (value: unknown) => (isEmpty(value) ? '' : String(value));

export const joinTexts = (...texts: readonly string[]) => texts.filter(Boolean).join(', ');
