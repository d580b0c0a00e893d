import { compileView } from '../binding/compileView.ts';
import type { View } from '../binding/view.ts';
import { KestrixElementError } from '../elements/elementError.ts';
import type { PropertiesMetadata, PropertyMetadata } from '../elements/metadata.ts';
import { HtmlUtils } from '../kernel/html.ts';
import { makeAccessors } from './properties.ts';
import { invokeViewModelMethod, type ViewModelContext } from './viewModel.ts';

/** Resources that define the elements of one tag. */
export interface CompositeParts<Properties extends object = object> {
  readonly view: CompositeView;
  /**
   * Either a class, which is instantiated for each element, or an object that all elements share. If the object has an
   * `initialize` method, it receives the context of each element, and can return a separate object for it.
   */
  readonly viewModel: ViewModelClass<Properties> | object;
  readonly css: string;
  readonly parseFunction: ParseFunction | undefined;
  readonly properties: PropertiesMetadata;
}

export type CompositeView = string | DocumentFragment | readonly Node[];

export type ViewModelClass<Properties extends object> = new (context: ViewModelContext<Properties>) => object;

/** Converts an attribute's text to a value. `parse` is the default conversion. */
export type ParseFunction = (
  text: string,
  name: string,
  metadata: PropertyMetadata,
  parse: (text: string) => unknown,
) => unknown;

/** Resources that all elements of one tag share. They're created when the first element needs them. */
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
    const initialized = invokeViewModelMethod(viewModel, 'initialize', [context]);
    return typeof initialized === 'object' && initialized !== null ? initialized : viewModel;
  }

  /** Uses a constructed style sheet, because content security policies may forbid style elements. */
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
