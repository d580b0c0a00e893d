import { warn } from '../core/report.ts';

/** Pages that are written without types may leave out what an operation needs. They read so in the log, and nothing happens. */
export function areGiven(operation: string, needed: Readonly<Record<string, unknown>>): boolean {
  const missing = Object.keys(needed).filter((name) => needed[name] === undefined);
  if (missing.length === 0) return true;
  const subject = missing.length === 1 ? `Parameter ${missing[0]} was` : `Parameters ${missing.join(', ')} were`;
  warn(`${subject} not passed for ${operation} call. No action processed.`);
  return false;
}
