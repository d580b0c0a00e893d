import { compileView } from '../binding/compileView.ts';
import type { View } from '../binding/view.ts';
import { KestrixElementError } from '../elements/elementError.ts';
import type { PropertiesMetadata, PropertyMetadata } from '../elements/metadata.ts';
import { HtmlUtils } from '../kernel/html.ts';
import { makeAccessors } from './properties.ts';
import { invokeViewModelMethod, type ViewModelContext } from './viewModel.ts';

/** What the elements of one tag are composed of. */
export interface CompositeParts<Properties extends object = object> {
  readonly view: CompositeView;
  /**
   * A class, of which each element gets an object of its own, or one object for all of them, whose `initialize`, given
   * the context, may return another one.
   */
  readonly viewModel: ViewModelClass<Properties> | object;
  readonly css: string;
  readonly parseFunction: ParseFunction | undefined;
  readonly properties: PropertiesMetadata;
}

export type CompositeView = string | DocumentFragment | readonly Node[];

export type ViewModelClass<Properties extends object> = new (context: ViewModelContext<Properties>) => object;

/** Makes a value of an attribute's text; `parse` is what is done without such a function. */
export type ParseFunction = (
  text: string,
  name: string,
  metadata: PropertyMetadata,
  parse: (text: string) => unknown,
) => unknown;

/** What all elements of one tag share. The first of them has it made. */
export class CompositeDefinition<Properties extends object> {
  #view: View | undefined;
  #hasStyles = false;
  #accessors: object | undefined;

  constructor(readonly parts: CompositeParts<Properties>) {}

  get accessors(): object {
    this.#accessors ??= makeAccessors(this.parts.properties);
    return this.#accessors;
  }

  getView(element: Element): View {
    this.#view ??= compileView(nodesOf(this.parts.view, element));
    return this.#view;
  }

  makeViewModel(context: ViewModelContext<Properties>): object {
    const { viewModel } = this.parts;
    if (isClass(viewModel)) return new viewModel(context);
    const own = invokeViewModelMethod(viewModel, 'initialize', [context]);
    return typeof own === 'object' && own !== null ? own : viewModel;
  }

  /** A sheet made by script is allowed where the content policy forbids style elements. */
  installStyles(): void {
    const { css } = this.parts;
    if (this.#hasStyles || !css) return;
    this.#hasStyles = true;
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(css);
    document.adoptedStyleSheets.push(sheet);
  }
}

function isClass<Properties extends object>(
  viewModel: ViewModelClass<Properties> | object,
): viewModel is ViewModelClass<Properties> {
  return typeof viewModel === 'function';
}

function nodesOf(view: CompositeView, element: Element): readonly Node[] {
  if (typeof view === 'string') return HtmlUtils.stringToNodeArray(view);
  if (view instanceof DocumentFragment) return [...view.childNodes];
  if (Array.isArray(view)) return view;
  throw new KestrixElementError(
    element,
    'The composite View is not one of the following supported types: string, Array of DOM nodes, DocumentFragment',
  );
}
