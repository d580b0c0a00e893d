import { viewOfTemplate } from './compiler.ts';
import { contextFor, extendBindingContext } from './context.ts';
import type { BindingContext } from './expression/index.ts';
import { findTemplate, type TemplateSource } from './namedTemplates.ts';

/** Details of an item that a collection component passes to its renderer. */
export interface ItemContext {
  readonly componentElement: Element;
  readonly parentElement: Element;
  readonly data: unknown;
  /** Element to render into instead of `parentElement`. */
  readonly _parentElement?: Element;
  readonly _plxcontext?: unknown;
}

/**
 * A node for the component to insert, or a request not to render the item at all. Undefined if the item is already in
 * place.
 */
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
    const container = Object.assign(document.createElement('div'), { _plxcontext: item._plxcontext });
    container.style.display = 'none';
    componentElement.append(container);
    // These properties aren't enumerable, so that copies of the item don't include them.
    Object.defineProperties(item, {
      _parentElement: { value: container, configurable: true },
      _templateCleanup: { value: () => container.remove(), configurable: true },
      _templateName: { value: template, configurable: true },
    });
    renderInto(container, item, false);
    const insert = container.firstElementChild;
    if (!insert) return { preventDefault: true };
    insert.remove();
    container.remove();
    return { insert };
  };
}

/** Lets older components, which call renderer functions instead of a template engine, render templates. */
export const BindingTemplateUtils = { getRenderer } as const;

/** Renders a template whose name may depend on the data. */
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

interface CellContext {
  readonly parentElement: Element;
}

/** Details of a cell that a table passes to its renderers, by section. */
interface TableParts {
  readonly header: TablePart & { readonly headerContext: CellContext; readonly data: unknown };
  readonly cell: TablePart & { readonly cellContext: CellContext; readonly row: unknown };
  readonly footer: TablePart & { readonly footerContext: CellContext };
}

type TableRenderers = { readonly [Kind in keyof TableParts]: (part: TableParts[Kind]) => void };

/** Returns renderers that replace a cell with the content of the template. */
export function getTableRenderers(outer: BindingContext, template: TemplateSource): TableRenderers {
  const replace = ({ parentElement }: CellContext, entries: Readonly<Record<string, unknown>>) =>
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
