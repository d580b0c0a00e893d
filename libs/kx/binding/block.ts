import { Place, type Scope } from './place.ts';

/** What a binding element shows stands between two comments. */
export class Block {
  constructor(
    readonly start: Comment,
    readonly end: Comment,
  ) {}

  append(...nodes: readonly Node[]): void {
    this.end.before(...nodes);
  }
}

/** The comments for a binding element, which say what stood there. */
export function blockFor(element: Element): Block {
  const attributes = [...element.attributes].map(({ name, value }) => ` ${name}='${value}'`);
  const [start, end] = [`${element.localName}${attributes.join('')}`, `/${element.localName}`];
  return new Block(document.createComment(start), document.createComment(end));
}

export abstract class BlockPlace extends Place {
  constructor(block: Block) {
    super(block.start);
  }

  protected abstract bindBlock(block: Block, scope: Scope): void;

  override bind(scope: Scope): void {
    const start = scope.nodes[this.index];
    const end = start?.nextSibling;
    if (start instanceof Comment && end instanceof Comment) this.bindBlock(new Block(start, end), scope);
  }
}
