const digitsAndPoint = /^[\d.]$/;

/**
 * Accepts only keys that type digits, the point, or a character in `others`. Shortcuts and keys that type nothing
 * always work, so that users can leave the field.
 */
export function allowOnlyNumbers(event: KeyboardEvent, others = ''): void {
  const { key, ctrlKey, metaKey, altKey } = event;
  if (key.length !== 1 || ctrlKey || metaKey || altKey) return;
  if (!digitsAndPoint.test(key) && !others.includes(key)) event.preventDefault();
}
