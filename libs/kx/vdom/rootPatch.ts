import type { Ref } from 'preact';
import { getClassSet } from '../elements/classSet.ts';
import type { ElementState } from '../elements/elementState.ts';
import { RootListeners } from './rootListeners.ts';

/** Properties that a component sets on its own element. */
export type RootProps = Readonly<Record<string, unknown>>;

/** Not applied, because they aren't properties of the element, or only the user changes them. */
const skipped: ReadonlySet<string> = new Set(['children', 'key', 'ref', 'value', 'checked']);

/**
 * Always written as attributes. The fields with these names treat some values differently: an empty text sets
 * `tabIndex` to 0.
 */
const attributesOnly: ReadonlySet<string> = new Set(['tabIndex', 'role', 'popover']);

/** Applies the properties that a component sets on its element, without touching those that the application sets. */
export class RootPatch {
  #props: Record<string, unknown>;
  #ref: Ref<Element> | undefined;
  #listeners: RootListeners | undefined;

  constructor(
    private readonly state: ElementState,
    /** Global properties that the component received from the application, and now controls. */
    initial: RootProps,
  ) {
    this.#props = { ...initial };
  }

  /** Stores a value that the application has set on the element. */
  storeValue(name: string, value: unknown): void {
    this.#props[name] = value;
  }

  apply(props: RootProps): void {
    const previousProps = this.#props;
    for (const name of Object.keys(previousProps)) {
      if (!(name in props)) this.#applyProperty(name, undefined, previousProps[name]);
    }
    for (const [name, value] of Object.entries(props)) {
      if (value !== previousProps[name]) this.#applyProperty(name, value, previousProps[name]);
    }
    this.#props = { ...props };
    this.#applyRef(isRef(props.ref) ? props.ref : undefined);
  }

  /** Call this when the component is unmounted. */
  release(): void {
    this.#applyRef(undefined);
  }

  #applyRef(ref: Ref<Element> | undefined): void {
    if (ref === this.#ref) return;
    setRef(this.#ref, null);
    this.#ref = ref;
    setRef(ref, this.state.Element);
  }

  #applyProperty(name: string, value: unknown, before: unknown): void {
    const { Element: element } = this.state;
    if (skipped.has(name)) return;
    if (name === 'class' || name === 'className') {
      this.state.PatchClasses(classesOf(before), classesOf(value));
    } else if (name === 'style') {
      patchStyle(element.style, value, before);
    } else if (name.startsWith('on')) {
      this.#listeners ??= new RootListeners(element);
      this.#listeners.set(name, value);
    } else {
      patchValue(element, name, value);
    }
  }
}

export function isRef(value: unknown): value is Ref<Element> {
  return typeof value === 'function' || (typeof value === 'object' && value !== null && 'current' in value);
}

export function setRef<Value>(ref: Ref<Value> | undefined, value: Value | null): void {
  if (typeof ref === 'function') ref(value);
  else if (ref) ref.current = value;
}

const classesOf = (value: unknown) => getClassSet(typeof value === 'string' ? value : undefined);

const entriesOf = (style: unknown) => (typeof style === 'object' && style !== null ? Object.entries(style) : []);

function patchStyle(style: CSSStyleDeclaration, value: unknown, before: unknown): void {
  if (typeof value === 'string') throw new Error('CSS style must be an object. CSS text is not supported');
  const values = new Map(entriesOf(value));
  for (const [name, old] of entriesOf(before)) {
    if (!values.has(name)) values.set(name, undefined);
    else if (values.get(name) === old) values.delete(name);
  }
  for (const [name, next] of values) {
    if (name.startsWith('-')) style.setProperty(name, next ?? null);
    else Reflect.set(style, name, next ?? '');
  }
}

function patchValue(element: Element, name: string, value: unknown): void {
  const isMissing = value === undefined || value === null;
  if (name in element && !attributesOnly.has(name) && Reflect.set(element, name, value ?? '') && !isMissing) return;
  // For these attributes, "false" has a different meaning than a missing attribute.
  const keepsFalse = /^(aria|data)-/.test(name);
  if (isMissing || (value === false && !keepsFalse)) element.removeAttribute(name);
  else if (typeof value !== 'function') element.setAttribute(name, String(value));
}
