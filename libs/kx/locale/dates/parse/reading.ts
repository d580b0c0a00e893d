import type { CalendarNode } from '../../data/localeElements.ts';
import type { DateTimePattern } from '../pattern/patternPieces.ts';
import { type DateTimeStyle, formatMismatch } from './parseErrors.ts';
import type { TimeOfDay } from './timeOfDay.ts';

/** A typed text, and the information needed to read it. */
export interface Reading {
  /** Has Latin digits, and a single character in place of characters that look alike. */
  readonly text: string;
  readonly style: DateTimeStyle;
  readonly pattern: DateTimePattern;
  /** Determines the order of year, month and day in dates that contain only digits. */
  readonly digitPattern: DateTimePattern;
  readonly names: CalendarNode;
}

/** Fields of a parsed text. Year and month are those of its calendar. */
export interface ReadFields {
  readonly year: number | undefined;
  /** Starts at 1. */
  readonly month: number | undefined;
  readonly day: number | undefined;
  /** 0 is Sunday. */
  readonly weekday: number | undefined;
  readonly time: TimeOfDay;
  /** "Z", or an offset such as "+05:30". */
  readonly offset: string | undefined;
  readonly timeZone: string | undefined;
}

export function mismatchOf({ text, style, pattern }: Reading): Error {
  return formatMismatch(style, text, pattern.text);
}
