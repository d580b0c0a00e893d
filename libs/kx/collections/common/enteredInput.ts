/** The content of a field. */
export interface EnteredInput {
  /** Can be compared with that of another field. */
  readonly value: unknown;
  /** Properties with which pages read or change it. */
  readonly properties: readonly string[];
  /** Enters the same into another field of this kind. Returns false if that's impossible. */
  copyTo(other: Element): boolean;
}

const editableText = '[contenteditable]:not([contenteditable="false"])';

/** Native elements in which users can enter something. */
export const nativeFields = `input, select, textarea, ${editableText}`;

function readFiles(field: HTMLInputElement): EnteredInput {
  const value = [...(field.files ?? [])];
  return {
    value,
    properties: ['files', 'value'],
    copyTo: (other) => {
      const list = new DataTransfer();
      for (const file of value) list.items.add(file);
      return Reflect.set(other, 'files', list.files);
    },
  };
}

function readOptions(field: HTMLSelectElement): EnteredInput {
  const value = Array.from(field.selectedOptions, (option) => option.value);
  return {
    value,
    properties: ['value'],
    copyTo: (other) => {
      for (const option of other.querySelectorAll('option')) option.selected = value.includes(option.value);
      return true;
    },
  };
}

function readText(field: Element): EnteredInput {
  const copy = field.cloneNode(true);
  return {
    value: field.innerHTML,
    properties: ['textContent', 'innerHTML'],
    copyTo: (other) => {
      other.replaceChildren(...copy.childNodes);
      return true;
    },
  };
}

export function readInput(field: Element): EnteredInput {
  if (field instanceof HTMLInputElement && field.type === 'file') return readFiles(field);
  if (field instanceof HTMLSelectElement && field.multiple) return readOptions(field);
  if (field.matches(editableText)) return readText(field);
  const property = field.matches('input[type="checkbox"], input[type="radio"]') ? 'checked' : 'value';
  const value: unknown = Reflect.get(field, property);
  // Custom elements may have a value that can only be read.
  return { value, properties: [property], copyTo: (other) => Reflect.set(other, property, value) };
}
