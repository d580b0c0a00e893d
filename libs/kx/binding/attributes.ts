import { propertyNameToAttribute } from '../elements/attributeNames.ts';
import { getClassSet } from '../elements/classSet.ts';
import { unwrap } from '../observable/index.ts';
import type { BindingContext, Evaluator } from './expression/index.ts';
import { ValueBinding } from './place.ts';
import { isScriptLink } from './scriptLinks.ts';
import { toText } from './text.ts';

/** An attribute that follows an expression, on the element that a view has there. */
export interface AttributePlan {
  readonly evaluate: Evaluator;
  create(element: Element, context: BindingContext): ValueBinding<Element, unknown>;
}

/** ":title" and most others. */
export class PlainAttributePlan implements AttributePlan {
  /** Whether "false" says something else there than no attribute. */
  readonly #keepsFalse: boolean;

  constructor(
    readonly name: string,
    readonly evaluate: Evaluator,
  ) {
    this.#keepsFalse = name.startsWith('aria-') || name.startsWith('data-');
  }

  create(element: Element, context: BindingContext): AttributeBinding {
    return new AttributeBinding(element, context, this);
  }

  textOf(value: unknown): string | undefined {
    if (value === null || value === undefined || (value === false && !this.#keepsFalse)) return undefined;
    const text = String(value);
    return isScriptLink(this.name, text) ? undefined : text;
  }
}

class AttributeBinding extends ValueBinding<Element, string | undefined> {
  constructor(
    element: Element,
    context: BindingContext,
    private readonly plan: PlainAttributePlan,
  ) {
    super(element, context, plan.evaluate);
  }

  protected override convert(value: unknown): string | undefined {
    return this.plan.textOf(value);
  }

  protected override apply(text: string | undefined): void {
    if (text === undefined) this.target.removeAttribute(this.plan.name);
    else this.target.setAttribute(this.plan.name, text);
  }
}

/** ":class": a text, an array of classes, or a record that says of each class whether it holds. */
export class ClassPlan implements AttributePlan {
  constructor(readonly evaluate: Evaluator) {}

  create(element: Element, context: BindingContext): ClassBinding {
    return new ClassBinding(element, context, this.evaluate);
  }
}

class ClassBinding extends ValueBinding<Element, string> {
  #classes = '';

  protected override convert(value: unknown): string {
    if (Array.isArray(value)) return value.join(' ');
    if (typeof value !== 'object' || value === null) return toText(value);
    const conditions = Object.entries(value);
    return conditions.flatMap(([name, condition]) => (unwrap(condition) ? [name] : [])).join(' ');
  }

  protected override apply(classes: string): void {
    const before = this.#classes;
    if (classes === before) return;
    this.#classes = classes;
    const { classList } = this.target;
    if (classList.value === before) {
      classList.value = classes;
      return;
    }
    // The view or the element itself gave it others, which stay.
    const wanted = getClassSet(classes);
    for (const name of getClassSet(before)) if (!wanted.has(name)) classList.remove(name);
    for (const name of wanted) classList.add(name);
  }
}

/** ":style.background-color" and the like. */
export class StylePlan implements AttributePlan {
  constructor(
    readonly name: string,
    readonly evaluate: Evaluator,
  ) {}

  create(element: Element, context: BindingContext): StyleBinding {
    return new StyleBinding(element, context, this);
  }
}

class StyleBinding extends ValueBinding<Element, string> {
  constructor(
    element: Element,
    context: BindingContext,
    private readonly plan: StylePlan,
  ) {
    super(element, context, plan.evaluate);
  }

  protected override convert(value: unknown): string {
    return toStyle(value);
  }

  protected override apply(value: string): void {
    styleOf(this.target)?.setProperty(this.plan.name, value);
  }
}

/** ":style": a record of styles by name. */
export class WholeStylePlan implements AttributePlan {
  constructor(readonly evaluate: Evaluator) {}

  create(element: Element, context: BindingContext): WholeStyleBinding {
    return new WholeStyleBinding(element, context, this.evaluate);
  }
}

type Styles = ReadonlyMap<string, string>;

class WholeStyleBinding extends ValueBinding<Element, Styles> {
  #before: Styles = new Map();

  protected override convert(value: unknown): Styles {
    const styles = Object.entries(value ?? {});
    return new Map(styles.map(([name, style]) => [propertyNameToAttribute(name), toStyle(unwrap(style))]));
  }

  protected override apply(styles: Styles): void {
    const style = styleOf(this.target);
    for (const name of this.#before.keys()) if (!styles.has(name)) style?.removeProperty(name);
    for (const [name, value] of styles) style?.setProperty(name, value);
    this.#before = styles;
  }
}

const toStyle = (value: unknown) => (value === false ? '' : toText(value));

function styleOf(element: Element): CSSStyleDeclaration | undefined {
  return element instanceof HTMLElement || element instanceof SVGElement ? element.style : undefined;
}
