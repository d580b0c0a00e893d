/** Matches "12/19/2026, 2:36:17 PM ERROR Save failed", with or without a stack trace at the end. */
const entryPattern = /^(?<date>.*?) (?:ERROR|WARN|INFO|TRACE) (?<message>.*?)(?:\s*STACK_TRACE: (?<trace>.*))?$/s;

/**
 * Kinds of entries in the export. An entry has the kind of the first of these words that it contains. Entries without
 * any of them are left out.
 */
const kinds = [
  ['VKCoreError', 'CoreError'],
  ['ERROR', 'ApplicationError'],
  ['CRAMU', 'MemoryUsage'],
  ['INFO', 'Information'],
] as const;

/** Splits a log file into its entries. Each begins with its date. */
function entriesOf(log: string): readonly string[] {
  return log.split(/[\n}](?=\d{1,2}\/\d{1,2}\/\d{4})/);
}

function exportLine(entry: string): string {
  const kind = kinds.find(([word]) => entry.includes(word))?.[1];
  if (!kind) return '';
  const { date, message, trace } = entryPattern.exec(entry.trimEnd())?.groups ?? {};
  if (!date || !message) return `${entry}\n`;
  return `${kind} - ${date} - Message: ${message}${trace ? ` - StackTrace: ${trace}` : ''}\n`;
}

/** Returns the relevant entries of a log file, one per line. */
export function exportText(log: string): string {
  return entriesOf(log).map(exportLine).join('');
}
