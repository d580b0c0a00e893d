import { warn } from '../core/report.ts';

/**
 * Returns whether all required arguments are given, and logs a warning if not. Pages without type checking may omit
 * them.
 */
export function hasRequiredArguments(operation: string, needed: Readonly<Record<string, unknown>>): boolean {
  const missing = Object.keys(needed).filter((name) => needed[name] === undefined);
  if (missing.length === 0) return true;
  const subject = missing.length === 1 ? `Parameter ${missing[0]} was` : `Parameters ${missing.join(', ')} were`;
  warn(`${subject} not passed for ${operation} call. No action processed.`);
  return false;
}
