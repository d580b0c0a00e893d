import { viewOfTemplate } from './compiler.ts';
import { contextFor, extendBindingContext } from './context.ts';
import type { BindingContext } from './expression/index.ts';
import { findTemplate, type TemplateSource } from './namedTemplates.ts';

/** What a collection component hands over for each item. */
export interface ItemContext {
  readonly componentElement: Element;
  readonly parentElement: Element;
  readonly data: unknown;
  /** Where to render instead. */
  readonly _parentElement?: Element;
  readonly _plxcontext?: unknown;
}

/** A node that the component inserts, or its own drawing prevented. Undefined when the item is in place already. */
type RenderResult = { readonly insert: Element } | { readonly preventDefault: true } | undefined;

function render(source: TemplateSource, context: BindingContext, target: Element, replacesTarget: boolean): void {
  const copy = viewOfTemplate(findTemplate(source)).copy();
  copy.bind(context);
  if (replacesTarget) target.replaceWith(copy.content);
  else target.replaceChildren(copy.content);
}

function getRenderer(template: TemplateSource, replacesNode = false): (item: ItemContext) => RenderResult {
  const renderInto = (target: Element, item: ItemContext, replacesTarget: boolean) => {
    const outer = contextFor(item.componentElement);
    if (!outer) return;
    render(template, extendBindingContext(outer, { $data: item.data, $context: item }), target, replacesTarget);
  };
  return (item) => {
    const { componentElement } = item;
    if (!componentElement.classList.contains('kx-plxbase')) {
      renderInto(item._parentElement ?? item.parentElement, item, replacesNode);
      return undefined;
    }
    const holder = Object.assign(document.createElement('div'), { _plxcontext: item._plxcontext });
    holder.style.display = 'none';
    componentElement.append(holder);
    // Not enumerable: the component copies what it hands over.
    Object.defineProperties(item, {
      _parentElement: { value: holder, configurable: true },
      _templateCleanup: { value: () => holder.remove(), configurable: true },
      _templateName: { value: template, configurable: true },
    });
    renderInto(holder, item, false);
    const insert = holder.firstElementChild;
    if (!insert) return { preventDefault: true };
    insert.remove();
    holder.remove();
    return { insert };
  };
}

/** For components that were made before templates had an engine. */
export const BindingTemplateUtils = { getRenderer } as const;

/** Shows a template whose name may depend on the data. */
export function renderNamedTemplate(
  data: unknown,
  name: string | ((data: unknown) => string),
  target: Element,
  context: BindingContext,
): void {
  render(typeof name === 'function' ? name(data) : name, context, target, false);
}

interface TablePart {
  readonly columnIndex: number;
}

interface InCell {
  readonly parentElement: Element;
}

/** What a table hands over for a cell, by where that stands. */
interface TableParts {
  readonly header: TablePart & { readonly headerContext: InCell; readonly data: unknown };
  readonly cell: TablePart & { readonly cellContext: InCell; readonly row: unknown };
  readonly footer: TablePart & { readonly footerContext: InCell };
}

type TableRenderers = { readonly [Kind in keyof TableParts]: (part: TableParts[Kind]) => void };

/** Each puts the template in the place of the cell. */
export function getTableRenderers(outer: BindingContext, template: TemplateSource): TableRenderers {
  const replace = ({ parentElement }: InCell, entries: Readonly<Record<string, unknown>>) =>
    render(template, extendBindingContext(outer, entries), parentElement, true);
  return {
    header: ({ headerContext, columnIndex, data }) =>
      replace(headerContext, { $data: data, $columnIndex: columnIndex, $headerContext: headerContext }),
    cell: ({ cellContext, columnIndex, row }) =>
      replace(cellContext, { $data: row, $columnIndex: columnIndex, $cellContext: cellContext }),
    footer: ({ footerContext, columnIndex }) =>
      replace(footerContext, { $data: undefined, $columnIndex: columnIndex, $footerContext: footerContext }),
  };
}
