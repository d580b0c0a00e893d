import { failures, unwrap, Watcher } from '../observable/index.ts';
import type { BindingContext, Evaluator } from './expression/index.ts';

/** Something that keeps a node up to date for as long as the view stands. */
export interface Binding {
  readonly target: Node;
  dispose(): void;
}

/** What is bound together: the nodes of one copy of a view, with what their expressions mean there. */
export class Scope {
  constructor(
    readonly nodes: readonly Node[],
    readonly context: BindingContext,
    /** All that has to end with this copy. */
    readonly bindings: Binding[],
    /** The nearest element of the framework around these nodes, if it waits for those inside it. */
    readonly host: Element | undefined,
  ) {}

  /** Starts to follow what a binding reads. One that read nothing observable is done with that. */
  start(binding: Watcher & Binding): void {
    if (binding.start()) this.bindings.push(binding);
  }

  /** The same for a binding that holds others. */
  startOuter(binding: Watcher & Binding): void {
    this.bindings.push(binding);
    binding.start();
  }
}

/** Where a view has a binding: knows all that its text says, so that a copy only has to be tied to its context. */
export abstract class Place {
  /** Of its node, among those of a copy. */
  index = 0;

  constructor(
    readonly node: Node,
    /** Places inside its node that it binds itself. */
    readonly inner: readonly Place[] = [],
  ) {}

  abstract bind(scope: Scope): void;
}

/** Keeps one node at a value. A failure is reported, and the next change tries again. */
abstract class NodeBinding<Target extends Node, Value> extends Watcher implements Binding {
  constructor(
    readonly target: Target,
    protected readonly context: BindingContext,
  ) {
    super();
  }

  protected abstract read(): Value;
  protected abstract apply(value: Value): void;

  protected override run(): void {
    try {
      const value = this.read();
      // Elements and views run code of their own when they change, and what that reads is not ours to follow.
      this.endReading();
      this.apply(value);
    } catch (error) {
      failures.report(error);
    }
  }
}

/** What a view does with the value of an expression, in any copy. */
export interface Plan<Target extends Node, Value> {
  readonly evaluate: Evaluator;
  /** What to apply for the expression's value. What is observable in that is followed too. */
  convert(value: unknown): Value;
  /** Called for the first value and for every new one; `before` is what was applied last. */
  apply(target: Target, value: Value, before: Value | undefined): void;
}

/** Does in one copy what the plan says. A page has tens of thousands, and one class makes them faster than several. */
export class PlanBinding<Target extends Node, Value> extends NodeBinding<Target, Value> {
  #before: Value | undefined;

  constructor(
    target: Target,
    context: BindingContext,
    private readonly plan: Plan<Target, Value>,
  ) {
    super(target, context);
  }

  protected override read(): Value {
    const { plan } = this;
    return plan.convert(unwrap(plan.evaluate(this.context, this.target)));
  }

  protected override apply(value: Value): void {
    const before = this.#before;
    if (value === before) return;
    this.#before = value;
    this.plan.apply(this.target, value, before);
  }
}

/** For bindings that keep more than the value. */
export abstract class ValueBinding<Target extends Node, Value> extends NodeBinding<Target, Value> {
  constructor(
    target: Target,
    context: BindingContext,
    private readonly evaluate: Evaluator,
  ) {
    super(target, context);
  }

  protected abstract convert(value: unknown): Value;

  protected override read(): Value {
    return this.convert(unwrap(this.evaluate(this.context, this.target)));
  }
}
