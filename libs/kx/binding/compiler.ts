/*
 * Turns markup with binding elements and bound attributes into a list of binding sites, which are
 * later bound to a context. One entry point works on an inert copy that can be copied again for
 * display; the other compiles and binds the children of a page element where they are. Both
 * recurse through the child elements, run a preprocessor if the tag has one, and then choose a
 * site by tag name. Compiling changes the markup on the way, so node lists and paths must be taken
 * after it.
 */
import { isValidCustomElementName } from '../elements/elementNames.ts';
import { getExpressionInfo, isExpression } from '../elements/expressionInfo.ts';
import { evaluatorFor, takeAttributePlans, takeListenerPlans } from './attributePlans.ts';
import { type AttributePlan, isViewElement } from './attributes.ts';
import { BindingSite, PlanBinding, type Scope } from './bindingSite.ts';
import { type Block, blockFor } from './block.ts';
import { BoundNodes, CompiledView, walkTo } from './compiledView.ts';
import { ComponentSite } from './componentSite.ts';
import { ConditionSite } from './condition.ts';
import { DeferSite } from './defer.ts';
import { DomSite } from './domBlock.ts';
import { type BindingContext, type Evaluator, evaluatorOf } from './expression/index.ts';
import { ForEachSite } from './forEach.ts';
import { ElementListeners, ListenerBinding, type ListenerPlan } from './listeners.ts';
import { hasNamedBindings, NamedBindingsSite, takeNamedBindings } from './namedBindings.ts';
import { SlotSite } from './slot.ts';
import { TemplateSlotSite } from './templateSlot.ts';
import { TextSite } from './text.ts';

/** Plain element with bound attributes or events. */
class PlainElementSite extends BindingSite {
  constructor(
    node: Element,
    private readonly attributes: readonly AttributePlan[],
    private readonly listeners: readonly ListenerPlan[],
  ) {
    super(node);
  }

  /**
   * The same site serves all copies of a view, so it finds its element by index in the scope's
   * nodes and holds no element for binding.
   */
  override bind(scope: Scope): void {
    const element = scope.nodes[this.index];
    if (!isViewElement(element)) return;
    const { context } = scope;
    for (const attribute of this.attributes) scope.start(new PlanBinding(element, context, attribute));
    if (this.listeners.length === 0) return;
    const listeners = new ElementListeners(element, context);
    // Stored with the scope's bindings so that it is disposed of when they end. The element's
    // listeners share this one object.
    scope.bindings.push(listeners);
    for (const listener of this.listeners) scope.start(new ListenerBinding(listeners, listener));
  }
}

/** Compiles the bindings of some markup. Call this once, then copy the view each time it is shown. */
export function compileView(nodes: Iterable<Node>): CompiledView {
  return compileFragment(copyOf(nodes));
}

/** Copies nodes into an inert document, which loads no resources and creates no components. */
function copyOf(nodes: Iterable<Node>): DocumentFragment {
  const { content } = document.createElement('template');
  // Deep copies keep the caller's nodes in place and untouched by the replacements that compiling
  // makes.
  content.append(...Array.from(nodes, (node) => content.ownerDocument.importNode(node, true)));
  return content;
}

function compileFragment(content: DocumentFragment): CompiledView {
  // The argument is evaluated before the constructor runs, so the constructor computes its paths
  // on markup whose binding elements have already been replaced.
  return new CompiledView(content, compileChildren(content));
}

/** Binds the children of a page element in place. Returns a function that ends the bindings and keeps the nodes. */
export function bindNodes(parent: Element | DocumentFragment, context: BindingContext): () => void {
  // Must come before the child nodes are read below, because compiling can replace top-level
  // children.
  const sites = compileChildren(parent);
  return new BoundNodes([...parent.childNodes], walkTo(parent, sites).findNodes(parent), sites).bind(context);
}

/** Compiles all bindings inside a node, and replaces binding elements with their placeholders. */
function compileChildren(parent: Node): readonly BindingSite[] {
  // Iterates over an array, because childNodes is live and compiling an element may replace it.
  // Text and comments yield no sites.
  return [...parent.childNodes].flatMap((node) => (node instanceof Element ? compileElement(node) : []));
}

/** Returns nodes that replace an element before its view is compiled. Undefined to keep the element. */
export type Preprocessor = (element: Element) => readonly Node[] | undefined;

const preprocessors = new Map<string, Preprocessor>();

export function registerPreprocessor(tagName: string, preprocessor: Preprocessor): void {
  preprocessors.set(tagName.toLowerCase(), preprocessor);
}

/**
 * Top-level elements of a replacement aren't preprocessed again, so a preprocessor may return an
 * element with its own tag name. Their descendants are, through compileChildren. An empty array
 * removes the element and yields no sites.
 */
function compileElement(element: Element): readonly BindingSite[] {
  const replacement = preprocessors.get(element.localName)?.(element);
  if (!replacement) return compilePreprocessed(element);
  element.replaceWith(...replacement);
  return replacement.flatMap((node) => (node instanceof Element ? compilePreprocessed(node) : []));
}

function compilePreprocessed(element: Element): readonly BindingSite[] {
  switch (element.localName) {
    case 'kx-bind-text':
      return compileText(element);
    case 'kx-bind-if':
      return compileCondition(element);
    case 'kx-bind-for-each':
      return compileForEach(element);
    case 'kx-bind-dom':
      return compileDom(element);
    case 'kx-bind-slot':
      return compileSlot(element);
    case 'kx-bind-template-slot':
      return compileTemplateSlot(element);
  }
  const attributes = takeAttributePlans(element);
  const isDeferred = element.localName === 'kx-defer';
  // The name kx-defer is also a valid custom element name, so it has to be excluded here to be
  // handled like a plain element.
  if (isValidCustomElementName(element.localName) && !isDeferred) {
    // The inner sites go into the component's site and not into the returned list, because the
    // component binds them itself, in a scope that can carry values it provides.
    return [new ComponentSite(element, takeAttributes(element), attributes, compileChildren(element))];
  }
  const listeners = takeListenerPlans(element);
  const inner = isDeferred ? [deferContent(element)] : compileChildren(element);
  const isBound = attributes.length > 0 || listeners.length > 0;
  const own = isBound ? [new PlainElementSite(element, attributes, listeners)] : [];
  const named = takeNamedBindings(element);
  // Named bindings come last, so that widgets find their element with all other bindings applied.
  return [...own, ...inner, ...(hasNamedBindings(element, named) ? [new NamedBindingsSite(element, named)] : [])];
}

/**
 * Returns all attributes of a component. If the surrounding view will be copied, removes attributes with expressions
 * from the element, so that the copies don't have to check them.
 */
function takeAttributes(element: Element): ReadonlyMap<string, string> {
  // Read into an array first, because the live attribute list shrinks during removal. The map
  // returned below still contains the removed expressions.
  const attributes = [...element.attributes].map(({ name, value }) => [name, value] as const);
  const isInPage = element.ownerDocument === document;
  if (!isInPage) for (const [name, value] of attributes) if (isExpression(value)) element.removeAttribute(name);
  return new Map(attributes);
}

function compileText(element: Element): readonly BindingSite[] {
  const value = element.getAttribute('value');
  if (value === null) return compileChildren(element);
  const text = document.createTextNode('');
  element.replaceWith(text);
  return [new TextSite(text, evaluatorFor(value))];
}

/**
 * The element leaves the markup together with its children. Whatever a block shows of them must
 * therefore be kept in the block's plan or in a view of its own.
 */
function replaceByBlock(element: Element): Block {
  const block = blockFor(element);
  element.replaceWith(block.start, block.end);
  return block;
}

function compileCondition(element: Element): readonly BindingSite[] {
  const test = element.getAttribute('test');
  if (test === null) return compileChildren(element);
  // Text that isn't marked as an expression is used as one, so the tests "ready" and "[[ready]]"
  // give the same evaluator. Without a test attribute the element stays and only its children are
  // compiled.
  const { expr = test } = getExpressionInfo(test);
  const view = compileView(element.childNodes);
  return [new ConditionSite(replaceByBlock(element), evaluatorOf(expr), view)];
}

/**
 * Keyed weakly by node, so a compiled view doesn't keep its template alive.
 */
const templates = new WeakMap<Node, CompiledView>();

/** Returns the compiled view of a template, or of another node that is used as one. */
export function viewOfTemplate(template: Node): CompiledView {
  let view = templates.get(template);
  if (!view) {
    // A template element goes through compileTemplate, which also trims its edges. A fragment
    // contributes its children, and any other node is the content itself.
    if (template instanceof HTMLTemplateElement) view = compileTemplate(template);
    else view = compileView(template instanceof DocumentFragment ? template.childNodes : [template]);
    templates.set(template, view);
  }
  return view;
}

/**
 * Discards the compiled view of a template whose markup has changed. Components compile it again when they render next.
 */
export function forgetTemplate(template: Node): void {
  templates.delete(template);
}

/**
 * Works on a copy, so the template keeps its markup and can be compiled again after
 * forgetTemplate. An edge text goes only if it is whitespace with a line break: a break followed
 * by two spaces is removed, a single space stays. If one such text is the whole content, it is
 * both edges, and removing it twice does no harm.
 */
function compileTemplate({ content }: HTMLTemplateElement): CompiledView {
  const view = copyOf(content.childNodes);
  for (const edge of [view.firstChild, view.lastChild]) {
    // Line breaks at the edges of a template aren't part of its content.
    if (edge instanceof Text && /^\s*\n\s*$/.test(edge.data)) edge.remove();
  }
  return compileFragment(view);
}

/**
 * Looks at direct children only and takes the first template.
 */
const templateIn = (element: Element) => [...element.children].find((child) => child instanceof HTMLTemplateElement);

function compileForEach(element: Element): readonly BindingSite[] {
  const template = templateIn(element);
  if (!template) {
    const reason = 'kx-bind-for-each requires a single template element as its direct child';
    throw new Error(`Template not found: ${reason}`);
  }
  // Yields zero to two evaluators, with the alias of the element before that of the template.
  // Missing and empty names are skipped.
  const aliases = [element.getAttribute('as'), template.getAttribute('data-kx-as')];
  const plan = {
    data: entriesOf(element.getAttribute('data')),
    aliases: aliases.flatMap((alias) => (alias ? [evaluatorFor(alias)] : [])),
    view: compileTemplate(template),
  };
  // The plan is complete by now, so a missing template or invalid data throws while the element is
  // still in place.
  return [new ForEachSite(replaceByBlock(element), plan)];
}

/**
 * An expression is evaluated at binding time. A literal is parsed once, here, and every evaluation
 * returns the same array.
 */
function entriesOf(text: string | null): Evaluator {
  const { expr } = getExpressionInfo(text);
  if (expr) return evaluatorOf(expr);
  try {
    const entries: unknown = JSON.parse(text ?? '');
    // Thrown inside the try block on purpose of the catch below: valid JSON that isn't an array,
    // such as 5, gets the same explanation as a syntax error.
    if (!Array.isArray(entries)) throw new Error(`got value ${text}`);
    return () => entries;
  } catch (error) {
    const expected = 'The value on the kx-bind-for-each data attribute should be either a JSON array or an expression';
    throw new Error(`${expected} : ${error}`, { cause: error });
  }
}

function compileDom(element: Element): readonly BindingSite[] {
  const { expr } = getExpressionInfo(element.getAttribute('config'));
  if (!expr) throw new Error("Missing the required 'config' attribute on <kx-bind-dom>");
  return [new DomSite(replaceByBlock(element), evaluatorOf(expr), compileView)];
}

function compileSlot(element: Element): readonly BindingSite[] {
  const plan = {
    name: evaluatorFor(element.getAttribute('name') ?? ''),
    outerSlot: element.getAttribute('slot') ?? '',
    fallback: compileView(element.childNodes),
  };
  return [new SlotSite(replaceByBlock(element), plan)];
}

/**
 * Unlike the fallback of kx-bind-slot, the fallback template isn't compiled here. It is passed on
 * as an element, and viewOf compiles it on first use and then returns the cached view. A missing
 * template is allowed.
 */
function compileTemplateSlot(element: Element): readonly BindingSite[] {
  const plan = {
    name: evaluatorFor(element.getAttribute('name') ?? ''),
    data: evaluatorFor(element.getAttribute('data') ?? '', () => undefined),
    alias: element.getAttribute('as') ?? undefined,
    fallback: templateIn(element),
    viewOf: viewOfTemplate,
  };
  return [new TemplateSlotSite(replaceByBlock(element), plan)];
}

/**
 * Empties the element, so copies of the surrounding view don't carry the deferred nodes. The
 * returned site's function compiles this one copy in place, so its result has to be kept: after
 * the first call the binding elements in it are already replaced.
 */
function deferContent(element: Element): BindingSite {
  const content = copyOf(element.childNodes);
  element.replaceChildren();
  return new DeferSite(element, () => compileFragment(content));
}
