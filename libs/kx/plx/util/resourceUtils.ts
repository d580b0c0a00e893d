import { formatString } from '../../locale/text/plainText.ts';

/** Replaces "{0}", "{1}" and so on. Returns undefined if there is no pattern. */
function format(pattern: string, values: readonly unknown[]): string;
function format(pattern: string | undefined, values: readonly unknown[]): string | undefined;
function format(pattern: string | undefined, values: readonly unknown[]): string | undefined {
  return pattern && formatString(pattern, values);
}

export const ResourceUtils = { format } as const;
