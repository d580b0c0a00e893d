const digitsAndPoint = /^[\d.]$/;

/**
 * Lets the keys of numbers through: digits, the point, and what `others` names. Keys that write nothing stay what they
 * are, so that people can leave the field with them, and so do shortcuts.
 */
export function allowOnlyNumbers(event: KeyboardEvent, others = ''): void {
  const { key, ctrlKey, metaKey, altKey } = event;
  if (key.length !== 1 || ctrlKey || metaKey || altKey) return;
  if (!digitsAndPoint.test(key) && !others.includes(key)) event.preventDefault();
}
