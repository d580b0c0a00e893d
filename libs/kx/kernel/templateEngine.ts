import type { ReadonlyObservable } from '../observable/index.ts';
import { Hook } from './hooks.ts';

/** Renders the templates that an application passes to a component. */
export interface TemplateEngine {
  /**
   * Returns the nodes that the template creates, for the component to insert. `alias` is a name for the data in
   * expressions.
   */
  execute(component: Element, template: Element, data: object, alias?: string | null, parent?: Node): Node[];
  /** Ends the bindings inside a node. Must be called before the node is emptied or removed. */
  clean(node: Node): void;
}

/** Types of a component's properties, as far as they are needed to convert values. */
export interface TemplateProperties {
  readonly [name: string]: { readonly type?: string; readonly properties?: TemplateProperties };
}

/** An element that a template describes but that is never created, such as a single bar of a chart. */
export interface DescribedElement {
  readonly template: Element;
  readonly name: string;
  readonly properties: TemplateProperties;
  /** Returns the value to use for the property at this path. Throws if the value is invalid. */
  validate?(path: readonly string[], value: unknown): unknown;
}

/** Template engine that tracks the values that a template reads. */
export interface BindingTemplateEngine extends TemplateEngine {
  /** Returns the properties that the template sets on the described element for this data. */
  resolveProperties(
    component: Element,
    described: DescribedElement,
    data: object,
    alias?: string | null,
  ): ReadonlyObservable<Readonly<Record<string, unknown>>>;
  /** Defines a property that templates track. `onChange` is called when its value changes. */
  defineTrackableProperty(target: object, name: string, value: unknown, onChange?: (value: unknown) => void): void;
}

export interface TemplateEngineOptions {
  readonly customElement: Element;
  readonly needsTrackableProperties?: boolean;
}

/** Selects and loads the template engine for a component. */
export const loadTemplateEngine = new Hook<(options: TemplateEngineOptions) => Promise<BindingTemplateEngine>>(() =>
  Promise.reject(new Error('No template engine is loaded')),
);
