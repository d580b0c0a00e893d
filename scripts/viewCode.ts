import { parseExpression } from '../libs/kx/binding/expression/parser.ts';
import type { Expression } from '../libs/kx/binding/expression/syntax.ts';
import { attributeToPropertyName, eventListenerPropertyToEventType } from '../libs/kx/elements/attributeNames.ts';
import { getExpressionInfo } from '../libs/kx/elements/expressionInfo.ts';
import { isGlobalOrData } from '../libs/kx/elements/globalAttributes.ts';

type Names = ReadonlySet<string>;

const voidElements = new Set('area base br col embed hr img input link meta source track wbr'.split(' '));
const bindings = new Set('text if for-each dom slot template-slot'.split(' ').map((name) => `kx-bind-${name}`));
const contextNames = new Set(['$properties', '$uniqueId', '$unique', '$element', '$current']);

const tagPattern = /<!--[\s\S]*?-->|<(\/?)([\w-]+)((?:\s+[^\s=>/]+(?:\s*=\s*(?:"[^"]*"|'[^']*'))?)*)\s*(\/?)>/g;
const attributePattern = /([^\s=]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'))?/g;

const isWord = (value: unknown) => typeof value === 'string' && /^[\p{ID_Start}$_][\p{ID_Continue}$]*$/u.test(value);

/**
 * Whether the expression can return an observable. As a condition, an observable is always true, whatever its value is.
 */
const isReference = ({ kind }: Expression) => kind === 'name' || kind === 'member' || kind === 'call';

const containsText = (expression: Expression): boolean =>
  expression.kind === 'literal'
    ? typeof expression.value === 'string'
    : expression.kind === 'binary' &&
      expression.operator === '+' &&
      [expression.left, expression.right].some(containsText);

/** Returns the parts that are joined to form a text. */
const textParts = (expression: Expression): readonly Expression[] =>
  expression.kind === 'binary' && containsText(expression)
    ? [...textParts(expression.left), ...textParts(expression.right)]
    : [expression];

/**
 * Writes a part of a template literal. These literals tell the compiler which texts are possible, such as translation
 * keys.
 */
const writePart = (part: Expression, names: Names): string =>
  part.kind === 'literal' && typeof part.value === 'string'
    ? JSON.stringify(part.value).slice(1, -1).replace(/[`$]/g, '\\$&')
    : `\${${write(part, names)}}`;

/** Parses an expression. If that fails, returns the error as text. */
function parse(text: string): Expression | string {
  try {
    return parseExpression(text);
  } catch (error) {
    return String(error);
  }
}

/**
 * Writes an expression as TypeScript. Names are members of the view model, unless the view itself has declared them.
 */
function write(expression: Expression, names: Names): string {
  const writeInner = (each: Expression) => write(each, names);
  const writeCondition = (each: Expression) =>
    isReference(each) ? `($decide(${writeInner(each)}), ${writeInner(each)})` : writeInner(each);
  switch (expression.kind) {
    case 'literal':
      return JSON.stringify(expression.value) ?? 'undefined';
    case 'name': {
      const { name } = expression;
      if (names.has(name) || name === '$data') return name;
      return contextNames.has(name) ? `$context.${name}` : `$data.${name}`;
    }
    case 'member': {
      const { object, key, isOptional } = expression;
      const isPlain = key.kind === 'literal' && isWord(key.value);
      return `${writeInner(object)}${isOptional ? '?.' : isPlain ? '.' : ''}${isPlain ? key.value : `[${writeInner(key)}]`}`;
    }
    case 'call': {
      const { callee, parameters, isOptional } = expression;
      return `${writeInner(callee)}${isOptional ? '?.' : ''}(${parameters.map(writeInner).join(', ')})`;
    }
    case 'unary':
      return expression.operator === '!'
        ? `!${writeCondition(expression.operand)}`
        : `${expression.operator} ${writeInner(expression.operand)}`;
    case 'binary': {
      const { operator, left, right } = expression;
      if (containsText(expression))
        return `\`${textParts(expression)
          .map((part) => writePart(part, names))
          .join('')}\``;
      return `(${operator === '&&' || operator === '||' ? writeCondition(left) : writeInner(left)} ${operator} ${writeInner(right)})`;
    }
    case 'condition':
      return `(${writeCondition(expression.test)} ? ${writeInner(expression.whenTrue)} : ${writeInner(expression.whenFalse)})`;
    case 'array':
      return `[${expression.items.map(writeInner).join(', ')}]`;
    case 'object':
      return `{ ${expression.properties.map(({ key, value }) => `${JSON.stringify(key)}: ${writeInner(value)}`).join(', ')} }`;
  }
}

/** Code with the same line numbers as the view, so that the compiler's findings refer to the right lines. */
class Lines {
  text = '';
  #line = 1;

  constructor(private readonly view: string) {}

  add(code: string, at: number): void {
    const line = this.view.slice(0, at).split('\n').length;
    if (line > this.#line) this.text += '\n'.repeat(line - this.#line);
    this.#line = Math.max(line, this.#line);
    this.text += `${code} `;
  }
}

interface OpenTag {
  readonly tag: string;
  readonly names: Names;
  /** Code that closes the block opened by the tag. */
  readonly end: string;
}

/** Returns the events of one of the app's own elements. Events of the framework's elements are part of their types. */
type EventsOf = (tag: string) => ReadonlySet<string>;

/**
 * Writes a view as TypeScript: its expressions, inside their conditions and loops, and checks of the `kx-` elements.
 */
export function writeView(view: string, declarations: string, eventsOf: EventsOf = () => new Set()): string {
  const lines = new Lines(view);
  lines.add(`${declarations} export function view() {`, 0);
  const openTags: OpenTag[] = [{ tag: '', names: new Set(), end: '' }];
  for (const { 0: whole, 1: isEnd, 2: tag, 3: attributeText = '', 4: isEmpty, index } of view.matchAll(tagPattern)) {
    if (!tag) continue;
    if (isEnd) {
      if (!openTags.some((each) => each.tag === tag)) continue;
      for (let last = openTags.pop(); last; last = last.tag === tag ? undefined : openTags.pop())
        lines.add(last.end, index);
      continue;
    }
    const start = index + whole.indexOf(attributeText, tag.length);
    const attributes = [...attributeText.matchAll(attributePattern)].map(
      ({ 1: name = '', 2: double, 3: single, index: at }) => {
        return { name, text: double ?? single ?? '', at: start + at };
      },
    );
    if (tag.startsWith('kx-') && !bindings.has(tag)) writeElement(tag, attributes, eventsOf(tag), index, lines);
    const names = new Set(openTags.at(-1)?.names);
    const end = writeTag(tag, attributes, names, lines);
    if (isEmpty || voidElements.has(tag)) lines.add(end, index);
    else openTags.push({ tag, names, end });
  }
  return `${lines.text}}\n`;
}

interface Attribute {
  readonly name: string;
  readonly text: string;
  readonly at: number;
}

const isPlainAttribute = (name: string) => /^[a-z]/.test(name) && !name.startsWith('on-') && !isGlobalOrData(name);

/** Writes calls with which the compiler checks the name of an element, its attributes and its listeners. */
function writeElement(
  tag: string,
  attributes: readonly Attribute[],
  events: ReadonlySet<string>,
  start: number,
  lines: Lines,
): void {
  const quoted = (...texts: readonly string[]) => texts.map((text) => JSON.stringify(text)).join(', ');
  lines.add(`$element(${quoted(tag)});`, start);
  for (const { name, text, at } of attributes) {
    if (name.startsWith('on-')) {
      const property = attributeToPropertyName(name);
      const isOwn = events.has(eventListenerPropertyToEventType(property));
      if (!isOwn) lines.add(`$event(${quoted(tag, property)});`, at);
    } else if (isPlainAttribute(name)) {
      const [property = '', ...inner] = attributeToPropertyName(name).split('.');
      const isFixed = inner.length === 0 && !getExpressionInfo(text).expr;
      lines.add(`$attribute(${quoted(tag, property, ...(isFixed ? [text] : []))});`, at);
    }
  }
}

/**
 * Writes the expressions of a tag, and adds the names that it declares to `names`. Returns the code that closes its
 * block.
 */
function writeTag(tag: string, attributes: readonly Attribute[], names: Set<string>, lines: Lines): string {
  const outerNames = new Set(names);
  const alias = attributes.find(({ name }) => name === 'as' || name === 'data-kx-as')?.text;
  let end = '';
  for (const { name, text, at } of attributes) {
    const { expr } = getExpressionInfo(text);
    if (!expr) continue;
    const expression = parse(expr);
    if (typeof expression === 'string') {
      lines.add(`$show(${JSON.stringify(expression)} satisfies never);`, at);
      continue;
    }
    const code = write(expression, outerNames);
    if (tag === 'kx-bind-for-each' && name === 'data') {
      lines.add(`for (const $current of $entries(${code})) { $use($current);`, at);
      // Moves the name to the end, which is the place of the innermost loop.
      names.delete('$current');
      names.add('$current');
      end = '}';
    } else if (tag === 'kx-bind-if' && name === 'test') {
      lines.add(`if (${isReference(expression) ? `$holds(${code})` : code}) {`, at);
      end = '}';
    } else {
      const type = name.startsWith('on-') && eventListenerPropertyToEventType(attributeToPropertyName(name));
      // Starts from the `data` of the entry, because the surrounding conditions narrow only the type of `data`.
      const entry = [...outerNames].at(-1);
      const item = entry ? `$entry(${entry}.data)` : '$data';
      lines.add(type ? `$listen('${type}', ${item}, ${code});` : `$show(${code});`, at);
    }
  }
  if (!alias || (tag !== 'template' && tag !== 'kx-bind-for-each')) return end;
  // Templates with a slot, and those outside of loops, get their data from an element. The alias needs its own block,
  // unless this tag has opened one for a loop.
  const isOfLoop = names.has('$current') && !attributes.some(({ name }) => name === 'slot');
  lines.add(
    `${end ? '' : '{'} const ${alias} = ${isOfLoop ? '$current' : '$given'}; $use(${alias});`,
    attributes[0]?.at ?? 0,
  );
  names.add(alias);
  return '}';
}
