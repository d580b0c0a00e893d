import {
  type BindingContext,
  compile,
  compileWriter,
  type Evaluator,
  parseExpression,
  type Writer,
} from './expression/index.ts';
import type { Expression } from './expression/syntax.ts';
import { type Binding, Place, type Scope } from './place.ts';

/** One value in a binding string. */
export interface BoundExpression {
  readonly evaluate: Evaluator;
  /** Undefined where the expression is only a result. */
  readonly write: Writer | undefined;
  /** Of an object literal, its members. */
  readonly members: ReadonlyMap<string, BoundExpression> | undefined;
}

export type NamedBinding = (element: HTMLElement, value: BoundExpression, context: BindingContext) => Binding;

interface NamedBindingPlan {
  readonly bind: NamedBinding;
  readonly value: BoundExpression;
}

const bindings = new Map<string, NamedBinding>();

/** Lets plain elements bind by `data-bind="name: value"`. */
export function registerNamedBinding(name: string, binding: NamedBinding): void {
  bindings.set(name, binding);
}

function bound(expression: Expression): BoundExpression {
  const members =
    expression.kind === 'object'
      ? new Map(expression.properties.map(({ key, value }) => [key, bound(value)] as const))
      : undefined;
  return { evaluate: compile(expression), write: compileWriter(expression), members };
}

/** Reads the binding string of an element. Names that nobody registered say nothing. */
export function takeNamedBindings(element: Element): readonly NamedBindingPlan[] {
  const text = bindings.size > 0 ? element.getAttribute('data-bind') : null;
  if (text === null) return [];
  const { members = new Map<string, BoundExpression>() } = bound(parseExpression(`{${text}}`));
  return [...members].flatMap(([name, value]) => {
    const bind = bindings.get(name);
    return bind ? [{ bind, value }] : [];
  });
}

export class NamedBindingsPlace extends Place {
  constructor(
    node: Element,
    private readonly plans: readonly NamedBindingPlan[],
  ) {
    super(node);
  }

  override bind(scope: Scope): void {
    const element = scope.nodes[this.index];
    if (!(element instanceof HTMLElement)) return;
    for (const { bind, value } of this.plans) scope.bindings.push(bind(element, value, scope.context));
  }
}
