import { type Binding, BindingSite, type Scope } from './bindingSite.ts';
import {
  type BindingContext,
  compile,
  compileWriter,
  type Evaluator,
  parseExpression,
  type Writer,
} from './expression/index.ts';
import type { Expression } from './expression/syntax.ts';

/** A value in a binding string. */
export interface BoundExpression {
  readonly evaluate: Evaluator;
  /** Undefined if the expression can't be assigned to. */
  readonly write: Writer | undefined;
  /** Members of an object literal. Undefined for other expressions. */
  readonly members: ReadonlyMap<string, BoundExpression> | undefined;
}

export type NamedBinding = (element: HTMLElement, value: BoundExpression, context: BindingContext) => Binding;

interface NamedBindingPlan {
  readonly name: string;
  readonly bind: NamedBinding;
  readonly value: BoundExpression;
}

const bindings = new Map<string, NamedBinding>();

/** Functions that return the values of bindings, by binding name. */
export type BindingAccessors = Readonly<Record<string, () => unknown>>;

/** Gives elements bindings that their view doesn't contain, or removes some that it does. */
export interface Postprocessor {
  nodeHasBindings(node: Node, hasBindings: boolean): boolean;
  getBindingAccessors(node: Node, context: BindingContext, accessors: BindingAccessors): BindingAccessors;
}

const postprocessors: Postprocessor[] = [];

/**
 * Adds a postprocessor for views that are compiled later. Each postprocessor receives the result of the previous one.
 */
export function addPostprocessor(postprocessor: Postprocessor): void {
  postprocessors.push(postprocessor);
}

export function getBindingsString(node: Node): string | null {
  return node instanceof Element ? node.getAttribute('data-bind') : null;
}

export function hasNamedBindings(element: Element, plans: readonly NamedBindingPlan[]): boolean {
  return postprocessors.reduce((hasBindings, each) => each.nodeHasBindings(element, hasBindings), plans.length > 0);
}

/** Registers a binding that plain elements can use in `data-bind="name: value"`. */
export function registerNamedBinding(name: string, binding: NamedBinding): void {
  bindings.set(name, binding);
}

function createBoundExpression(expression: Expression): BoundExpression {
  const members =
    expression.kind === 'object'
      ? new Map(expression.properties.map(({ key, value }) => [key, createBoundExpression(value)] as const))
      : undefined;
  return { evaluate: compile(expression), write: compileWriter(expression), members };
}

/** Parses the binding string of an element. Ignores names that aren't registered. */
export function takeNamedBindings(element: Element): readonly NamedBindingPlan[] {
  const text = bindings.size > 0 ? getBindingsString(element) : null;
  if (text === null) return [];
  const { members = new Map<string, BoundExpression>() } = createBoundExpression(parseExpression(`{${text}}`));
  return [...members].flatMap(([name, value]) => {
    const bind = bindings.get(name);
    return bind ? [{ name, bind, value }] : [];
  });
}

export class NamedBindingsSite extends BindingSite {
  constructor(
    node: Element,
    private readonly plans: readonly NamedBindingPlan[],
  ) {
    super(node);
  }

  override bind(scope: Scope): void {
    const element = scope.nodes[this.index];
    if (!(element instanceof HTMLElement)) return;
    const { context } = scope;
    const plans = postprocessors.length > 0 ? this.#process(element, context) : this.plans;
    for (const { bind, value } of plans) scope.bindings.push(bind(element, value, context));
  }

  #process(element: Element, context: BindingContext): readonly NamedBindingPlan[] {
    const plansByAccessor = new Map(this.plans.map((plan) => [() => plan.value.evaluate(context, element), plan]));
    const ownAccessors: BindingAccessors = Object.fromEntries(
      [...plansByAccessor].map(([access, { name }]) => [name, access]),
    );
    const accessors = postprocessors.reduce(
      (previousAccessors, each) => each.getBindingAccessors(element, context, previousAccessors),
      ownAccessors,
    );
    return Object.entries(accessors).flatMap(([name, access]) => {
      const plan = plansByAccessor.get(access);
      const bind = bindings.get(name);
      if (plan) return [plan];
      return bind ? [{ name, bind, value: { evaluate: access, write: undefined, members: undefined } }] : [];
    });
  }
}
