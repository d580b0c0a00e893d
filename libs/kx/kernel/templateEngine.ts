import { Hook } from './hooks.ts';

/** Renders the templates that an application puts into a component. */
export interface TemplateEngine {
  /** The nodes made from the template, for the component to insert; `alias` names the data in its expressions. */
  execute(component: Element, template: Element, data: object, alias?: string | null, parent?: Node): Node[];
  /** Ends the bindings of what is in a node, before that is emptied or dropped. */
  clean(node: Node): void;
}

export interface TemplateEngineOptions {
  readonly customElement: Element;
  readonly needsTrackableProperties?: boolean;
}

/** Chooses and loads the engine for a component. */
export const loadTemplateEngine = new Hook<(options: TemplateEngineOptions) => Promise<TemplateEngine>>(() =>
  Promise.reject(new Error('No template engine is loaded')),
);
