import type { Evaluator } from './expression/index.ts';
import { Place, type Scope, ValueBinding } from './place.ts';

export function toText(value: unknown): string {
  return value === null || value === undefined ? '' : String(value);
}

/** A text that `kx-bind-text` stood for. */
export class TextPlace extends Place {
  constructor(
    node: Text,
    private readonly evaluate: Evaluator,
  ) {
    super(node);
  }

  override bind(scope: Scope): void {
    const node = scope.nodes[this.index];
    if (node instanceof Text) scope.start(new TextBinding(node, scope.context, this.evaluate));
  }
}

class TextBinding extends ValueBinding<Text, string> {
  protected override convert(value: unknown): string {
    return toText(value);
  }

  protected override apply(text: string): void {
    this.target.data = text;
  }
}
