import type { CalendarNode } from '../../data/localeElements.ts';
import type { DateTimePattern } from '../pattern/patternPieces.ts';
import { type DateTimeStyle, formatMismatch } from './parseErrors.ts';
import type { TimeOfDay } from './timeOfDay.ts';

/** A typed text, and what helps to read it. */
export interface Reading {
  /** With Latin digits, and one character for all that look alike. */
  readonly text: string;
  readonly style: DateTimeStyle;
  readonly pattern: DateTimePattern;
  readonly names: CalendarNode;
}

/** What a text says, in the years and months of its calendar. */
export interface ReadFields {
  readonly year: number | undefined;
  /** From 1 on. */
  readonly month: number | undefined;
  readonly day: number | undefined;
  /** From 0 for Sunday. */
  readonly weekday: number | undefined;
  readonly time: TimeOfDay;
  /** "Z", or an offset such as "+05:30". */
  readonly offset: string | undefined;
  readonly timeZone: string | undefined;
}

export function mismatchOf({ text, style, pattern }: Reading): Error {
  return formatMismatch(style, text, pattern.text);
}
