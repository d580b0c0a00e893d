/**
 * Splits the text of a step size into four numbers, and throws if there aren't exactly four parts
 * or if they add up to zero.
 */
export interface TimeIncrement {
  readonly hourIncr: number;
  readonly minuteIncr: number;
  readonly secondIncr: number;
  readonly millisecondIncr: number;
}

/** Parses the step size of a time picker, in the format "hh:mm:ss:SSS". */
export function parseTimeIncrement(text: string): TimeIncrement {
  const parts = text.split(':');
  if (parts.length !== 4) throw new Error('timeIncrement value should be in the format of hh:mm:ss:SSS');
  const [hourIncr = 0, minuteIncr = 0, secondIncr = 0, millisecondIncr = 0] = parts.map((part) =>
    Number.parseInt(part, 10),
  );
  // One part above zero is enough: "00:30:00:000" adds up to 30 and passes.
  if (hourIncr + minuteIncr + secondIncr + millisecondIncr === 0) {
    throw new Error('timeIncrement must have a non 00:00:00:000 value');
  }
  return { hourIncr, minuteIncr, secondIncr, millisecondIncr };
}
