import type { ReadonlyObservable } from '../observable/index.ts';
import { Hook } from './hooks.ts';

/** Renders the templates that an application puts into a component. */
export interface TemplateEngine {
  /** The nodes made from the template, for the component to insert; `alias` names the data in its expressions. */
  execute(component: Element, template: Element, data: object, alias?: string | null, parent?: Node): Node[];
  /** Ends the bindings of what is in a node, before that is emptied or dropped. */
  clean(node: Node): void;
}

/** What is known of a component's properties, as far as their values need it. */
export interface TemplateProperties {
  readonly [name: string]: { readonly type?: string; readonly properties?: TemplateProperties };
}

/** For an element that a template describes and nobody makes, such as one bar of a chart. */
export interface DescribedElement {
  readonly template: Element;
  readonly name: string;
  readonly properties: TemplateProperties;
  /** Returns the value to take for one at this path, or fails. */
  validate?(path: readonly string[], value: unknown): unknown;
}

/** An engine that follows the values which a template reads. */
export interface BindingTemplateEngine extends TemplateEngine {
  /** The properties of the element as the template sets them for the data. */
  resolveProperties(
    component: Element,
    described: DescribedElement,
    data: object,
    alias?: string | null,
  ): ReadonlyObservable<Readonly<Record<string, unknown>>>;
  /** Gives an object a property that templates follow, and whose writers are heard of. */
  defineTrackableProperty(target: object, name: string, value: unknown, onChange?: (value: unknown) => void): void;
}

export interface TemplateEngineOptions {
  readonly customElement: Element;
  readonly needsTrackableProperties?: boolean;
}

/** Chooses and loads the engine for a component. */
export const loadTemplateEngine = new Hook<(options: TemplateEngineOptions) => Promise<BindingTemplateEngine>>(() =>
  Promise.reject(new Error('No template engine is loaded')),
);
