/*
 * Shows the value of an expression in a text node. `bind` starts a binding on the site's node,
 * `convert` makes the text, and `apply` writes it.
 */
import { BindingSite, type Plan, PlanBinding, type Scope } from './bindingSite.ts';
import type { Evaluator } from './expression/index.ts';

export function toText(value: unknown): string {
  // Compares with null and undefined only, so 0 and false still appear as "0" and "false".
  return value === null || value === undefined ? '' : String(value);
}

/** Text node that replaces a `kx-bind-text`. */
export class TextSite extends BindingSite implements Plan<Text, string> {
  constructor(
    node: Text,
    readonly evaluate: Evaluator,
  ) {
    super(node);
  }

  override bind(scope: Scope): void {
    const node = scope.nodes[this.index];
    if (node instanceof Text) scope.start(new PlanBinding(node, scope.context, this));
  }

  convert(value: unknown): string {
    return toText(value);
  }

  apply(node: Text, text: string): void {
    node.data = text;
  }
}
