/** "12/19/2026, 2:36:17 PM ERROR Save failed", with a stack trace behind it or without. */
const entryForm = /^(?<date>.*?) (?:ERROR|WARN|INFO|TRACE) (?<message>.*?)(?:\s*STACK_TRACE: (?<trace>.*))?$/s;

/** The first word that an entry contains says what it is. What contains none stays out. */
const kinds = [
  ['VKCoreError', 'CoreError'],
  ['ERROR', 'ApplicationError'],
  ['CRAMU', 'MemoryUsage'],
  ['INFO', 'Information'],
] as const;

/** The entries of a log file. Each begins with its date. */
function entriesOf(log: string): readonly string[] {
  return log.split(/[\n}](?=\d{1,2}\/\d{1,2}\/\d{4})/);
}

function exportLine(entry: string): string {
  const kind = kinds.find(([word]) => entry.includes(word))?.[1];
  if (!kind) return '';
  const { date, message, trace } = entryForm.exec(entry.trimEnd())?.groups ?? {};
  if (!date || !message) return `${entry}\n`;
  return `${kind} - ${date} - Message: ${message}${trace ? ` - StackTrace: ${trace}` : ''}\n`;
}

/** What is worth reading of a log file, an entry a line. */
export function exportText(log: string): string {
  return entriesOf(log).map(exportLine).join('');
}
