import { findAt, pathTo } from '../../kernel/dom/pathInItem.ts';
import { compareValues } from '../../kernel/equality.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { type EnteredInput, nativeFields, readInput } from './enteredInput.ts';

/** Values that fields had before the user came to them. */
const originalValues = new WeakMap<Element, unknown>();
/** Elements that contain such fields. Most rows contain none, and can be skipped. */
const visited = new WeakSet<Element>();

/** Returns the custom element that a control belongs to, or else the native field. */
function findField(target: EventTarget | null): Element | undefined {
  if (!(target instanceof Element)) return undefined;
  const control = target.closest('label')?.control ?? target;
  for (let element: Element | null = control; element; element = element.parentElement)
    if (element.localName.includes('-') && 'value' in element) return element;
  const field = control.closest(nativeFields);
  // The check boxes that select rows follow the selection.
  return field && !field.matches('.kx-selector-box') ? field : undefined;
}

function visit(field: Element, originalValue: unknown): void {
  originalValues.set(field, originalValue);
  for (let element = field.parentElement; element; element = element.parentElement) visited.add(element);
}

// These listeners are never removed. They must exist before the user comes to a field.
if (typeof window !== 'undefined') {
  const handleVisit = ({ target }: Event) => {
    const field = findField(target);
    // Only users choose files. They can do so without coming to the field, for example with a button.
    if (field && !originalValues.has(field)) visit(field, field.matches('[type="file"]') ? [] : readInput(field).value);
  };
  // Some browsers don't focus check boxes that are clicked.
  for (const type of ['focusin', 'pointerdown', 'change']) window.addEventListener(type, handleVisit, true);
}

/**
 * Lets the application go on with a field whose row was drawn again. For example, it may clear the field when its text
 * is saved.
 */
function forwardTo(redrawn: Element, field: Element | undefined, properties: readonly string[]): void {
  if (!field || field === redrawn) return;
  const prototype = Object.getPrototypeOf(field);
  for (const property of properties) {
    Reflect.defineProperty(field, property, {
      configurable: true,
      // The application may also show the field again.
      get: () => (field.isConnected ? Reflect.get(prototype, property, field) : Reflect.get(redrawn, property)),
      set: (value) =>
        field.isConnected ? Reflect.set(prototype, property, value, field) : Reflect.set(redrawn, property, value),
    });
  }
}

interface ChangedField {
  readonly field: WeakRef<Element>;
  /** Part of the row that contains the field. */
  readonly part: unknown;
  readonly path: readonly number[];
  readonly localName: string;
  readonly originalValue: unknown;
  readonly input: EnteredInput;
}

interface Row<Key> {
  readonly key: Key;
  readonly data: unknown;
}

interface HeldInput {
  /** The provider of the row. */
  readonly source: unknown;
  readonly data: unknown;
  readonly fields: readonly ChangedField[];
}

/**
 * Keeps what the user has typed, ticked or chosen in rows while they are drawn again, or aren't shown for some time. The
 * input is dropped if the field's own data has changed, or the row is removed. It may have been removed because of this
 * input, for example a tick in "Done".
 */
export class UnsavedInput<Key = unknown, RowElement extends Element = Element> {
  readonly #held = new KeyMap<Key, HeldInput>();
  /** The provider from which each row was drawn. */
  readonly #sources = new WeakMap<Element, unknown>();

  constructor(
    private readonly getSource: () => unknown,
    /** Returns the parts of a row that may be in other places when it's drawn again, by name. */
    private readonly findParts: (element: RowElement) => ReadonlyMap<unknown, Element> = (element) =>
      new Map([[undefined, element]]),
  ) {}

  /** Call this before a row is drawn again or leaves the page. */
  hold({ key, data }: Row<Key>, rowElement: RowElement): void {
    if (!visited.has(rowElement)) return;
    const parts = this.findParts(rowElement);
    const shownFields = [...parts].flatMap(([part, element]) =>
      [...element.querySelectorAll('*')].flatMap((field) => {
        if (!originalValues.has(field)) return [];
        const [originalValue, input] = [originalValues.get(field), readInput(field)];
        if (equals(input.value, originalValue)) return [];
        const path = pathTo(element, field);
        return { field: new WeakRef(field), part, path, localName: field.localName, originalValue, input };
      }),
    );
    const fields = [...shownFields, ...this.#findHidden(key, parts)];
    if (fields.length > 0) this.#held.set(key, { source: this.#sources.get(rowElement), data, fields });
  }

  /** Returns the held fields of parts that aren't shown, for example of hidden columns. */
  #findHidden(key: Key, parts: ReadonlyMap<unknown, Element>): readonly ChangedField[] {
    return this.#held.get(key)?.fields.filter(({ part }) => !parts.has(part)) ?? [];
  }

  /** Call this after a row was drawn. It has to be in the page at the end of the current task. */
  restore(row: Row<Key>, rowElement: RowElement): void {
    this.#sources.set(rowElement, this.getSource());
    if (!this.#held.has(row.key)) return;
    if (rowElement.isConnected) this.#restore(row, rowElement);
    // Custom elements have no value until they're in the page. By then, the row may have been drawn again.
    else queueMicrotask(() => rowElement.isConnected && this.#restore(row, rowElement));
  }

  #restore({ key, data }: Row<Key>, rowElement: RowElement): void {
    const held = this.#held.get(key);
    if (!held) return;
    this.#held.delete(key);
    // Another provider may use the same keys for other records, for example if it only numbers them.
    if (held.source !== this.#sources.get(rowElement) && !compareValues(held.data, data)) return;
    const parts = this.findParts(rowElement);
    const hiddenFields = held.fields.filter(({ part }) => !parts.has(part));
    if (hiddenFields.length > 0) this.#held.set(key, { ...held, fields: hiddenFields });
    for (const { field: previous, part, path, localName, originalValue, input } of held.fields) {
      const element = parts.get(part);
      const field = element && findAt(element, path);
      if (field?.localName !== localName || !equals(readInput(field).value, originalValue)) continue;
      visit(field, originalValue);
      if (input.copyTo(field)) forwardTo(field, previous.deref(), input.properties);
    }
  }

  /** Keys of the rows whose input is being kept. */
  get heldKeys(): readonly Key[] {
    return [...this.#held.keys()];
  }

  /** Call this if the present provider has the same records with these keys as the previous one, `from`. */
  adopt(keys: Iterable<Key>, from: unknown): void {
    for (const key of keys) {
      const held = this.#held.get(key);
      if (held && held.source === from) this.#held.set(key, { ...held, source: this.getSource() });
    }
  }

  /** Call this when rows were removed from the data. */
  forget(keys: Iterable<Key>): void {
    for (const key of keys) this.#held.delete(key);
  }
}
