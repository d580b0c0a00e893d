import { failures, unwrap, Watcher } from '../observable/index.ts';
import type { BindingContext, Evaluator } from './expression/index.ts';

/** Keeps a node up to date until it is disposed of. */
export interface Binding {
  readonly target: Node;
  dispose(): void;
}

/** Nodes that are bound together, with their context and their bindings. */
export class Scope {
  constructor(
    readonly nodes: readonly Node[],
    readonly context: BindingContext,
    /** All bindings to dispose of with these nodes. */
    readonly bindings: Binding[],
    /** Nearest enclosing framework element, if it waits for the elements inside it. */
    readonly host: Element | undefined,
  ) {}

  /** Starts a binding. A binding that reads nothing observable never runs again, so it isn't stored. */
  start(binding: Watcher & Binding): void {
    if (binding.start()) this.bindings.push(binding);
  }

  /** Starts a binding that contains others. Always stores it, so that the inner bindings are disposed of too. */
  startContainer(binding: Watcher & Binding): void {
    this.bindings.push(binding);
    binding.start();
  }
}

/**
 * A node with bindings in a compiled view. The bindings are parsed only once, and each copy of the view only has to be
 * bound to its context.
 */
export abstract class BindingSite {
  /** Index of the node among the nodes found in each copy. */
  index = 0;

  constructor(
    readonly node: Node,
    /** Sites inside the node, if this site binds them itself. */
    readonly inner: readonly BindingSite[] = [],
  ) {}

  abstract bind(scope: Scope): void;
}

/** Keeps a node in sync with a value. Reports errors, and tries again at the next change. */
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
      // Applying a value can run code of elements and views. The binding must not depend on what that code reads.
      this.endReading();
      this.apply(value);
    } catch (error) {
      failures.report(error);
    }
  }
}

/** Describes how to apply the value of an expression to a node, in any copy of a view. */
export interface Plan<Target extends Node, Value> {
  readonly evaluate: Evaluator;
  /** Converts the expression's value into the value to apply. The binding also depends on observables read here. */
  convert(value: unknown): Value;
  /** Called for the first value and each new one. `before` is the value that was applied last. */
  apply(target: Target, value: Value, before: Value | undefined): void;
}

/**
 * Carries out a plan for one node. A page has tens of thousands of these, and a single class is faster than several.
 */
export class PlanBinding<Target extends Node, Value> extends NodeBinding<Target, Value> {
  #previousValue: Value | undefined;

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
    const before = this.#previousValue;
    if (value === before) return;
    this.#previousValue = value;
    this.plan.apply(this.target, value, before);
  }
}

/** Base class of bindings that store more than the last value. */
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
