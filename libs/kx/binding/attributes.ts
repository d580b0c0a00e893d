import { propertyNameToAttribute } from '../elements/attributeNames.ts';
import { getClassSet } from '../elements/classSet.ts';
import { unwrap } from '../observable/index.ts';
import type { Plan } from './bindingSite.ts';
import type { Evaluator } from './expression/index.ts';
import { isLink, runsScript } from './scriptLinks.ts';
import { toText } from './text.ts';

/** Any element that a view can contain. */
export type ViewElement = HTMLElement | SVGElement;

export function isViewElement(node: Node | undefined): node is ViewElement {
  return node instanceof HTMLElement || node instanceof SVGElement;
}

/** Binds an attribute to an expression. */
export type AttributePlan = Plan<ViewElement, unknown>;

type AttributeText = string | undefined;

/** ":title" and most other attributes. */
export class PlainAttributePlan implements Plan<ViewElement, AttributeText> {
  /** Whether "false" means something different from a missing attribute. */
  readonly #keepsFalse: boolean;
  readonly #isLink: boolean;

  constructor(
    readonly name: string,
    readonly evaluate: Evaluator,
  ) {
    this.#keepsFalse = name.startsWith('aria-') || name.startsWith('data-');
    this.#isLink = isLink(name);
  }

  convert(value: unknown): AttributeText {
    if (value === null || value === undefined || (value === false && !this.#keepsFalse)) return undefined;
    const text = String(value);
    return this.#isLink && runsScript(text) ? undefined : text;
  }

  apply(element: ViewElement, text: AttributeText): void {
    if (text === undefined) element.removeAttribute(this.name);
    else element.setAttribute(this.name, text);
  }
}

/**
 * ":value" and ":checked" of plain fields. Sets the properties, because the attributes only define initial values: they
 * have no effect after the user has changed the field.
 */
export class FieldStatePlan implements Plan<ViewElement, string | boolean> {
  constructor(
    private readonly name: 'value' | 'checked',
    readonly evaluate: Evaluator,
  ) {}

  static isFor(element: Element, name: string): name is 'value' | 'checked' {
    if (element instanceof HTMLInputElement) return name === 'value' || name === 'checked';
    return element instanceof HTMLTextAreaElement && name === 'value';
  }

  convert(value: unknown): string | boolean {
    return this.name === 'checked' ? Boolean(value) : toText(value);
  }

  apply(element: ViewElement, value: string | boolean): void {
    // Setting the same value again would move the cursor to the end.
    if (Reflect.get(element, this.name) !== value) Reflect.set(element, this.name, value);
  }
}

/** ":class": a string, an array of classes, or a record with a condition for each class. */
export class ClassPlan implements Plan<ViewElement, string> {
  constructor(
    readonly evaluate: Evaluator,
    /** True if the view defines no other classes for the element. Code can still add some. */
    private readonly hasNoOtherClasses: boolean,
  ) {}

  convert(value: unknown): string {
    if (Array.isArray(value)) return value.join(' ');
    if (typeof value !== 'object' || value === null) return toText(value);
    const conditions = Object.entries(value);
    return conditions.flatMap(([name, condition]) => (unwrap(condition) ? [name] : [])).join(' ');
  }

  apply(element: ViewElement, classes: string, before?: string): void {
    if (this.hasNoOtherClasses && (before === undefined || element.getAttribute('class') === before)) {
      element.setAttribute('class', classes);
      return;
    }
    const newClasses = getClassSet(classes);
    for (const name of getClassSet(before ?? '')) if (!newClasses.has(name)) element.classList.remove(name);
    for (const name of newClasses) element.classList.add(name);
  }
}

const toStyle = (value: unknown) => (value === false ? '' : toText(value));

/** ":style.background-color" and similar attributes. */
export class StylePlan implements Plan<ViewElement, string> {
  constructor(
    private readonly name: string,
    readonly evaluate: Evaluator,
  ) {}

  convert(value: unknown): string {
    return toStyle(value);
  }

  apply(element: ViewElement, value: string): void {
    element.style.setProperty(this.name, value);
  }
}

type Styles = ReadonlyMap<string, string>;

/** ":style": a record of styles by name. */
export class WholeStylePlan implements Plan<ViewElement, Styles> {
  constructor(readonly evaluate: Evaluator) {}

  convert(value: unknown): Styles {
    const styles = Object.entries(value ?? {});
    return new Map(styles.map(([name, style]) => [propertyNameToAttribute(name), toStyle(unwrap(style))]));
  }

  apply({ style }: ViewElement, styles: Styles, before?: Styles): void {
    for (const name of before?.keys() ?? []) if (!styles.has(name)) style.removeProperty(name);
    for (const [name, value] of styles) style.setProperty(name, value);
  }
}
