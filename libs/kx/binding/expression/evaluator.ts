import { binary, unary } from './operators.ts';
import type { Expression } from './syntax.ts';

type ExpressionOf<Kind extends Expression['kind']> = Extract<Expression, { readonly kind: Kind }>;

/**
 * Names that an expression can use. A name is looked up in `$data` first, then among these entries. Contexts are never
 * modified: inner nodes get a copy with more entries.
 */
export interface BindingContext {
  readonly $data?: unknown;
  readonly [name: string]: unknown;
}

/**
 * Returns the value of an expression. `element` is the element with the expression, which can refer to it as
 * `$element`.
 */
export type Evaluator = (context: BindingContext, element?: Node) => unknown;

/** Assigns a value to the property that an expression refers to. */
export type Writer = (context: BindingContext, value: unknown, element?: Node) => void;

type Members = Record<string | number, unknown>;

/** These names could give an expression access to functions that run text as code. */
const forbidden: ReadonlySet<unknown> = new Set(['constructor', 'prototype', '__proto__']);

function checkedKey(key: unknown): string | number {
  const safe = typeof key === 'number' ? key : String(key);
  if (forbidden.has(safe)) throw new Error(`"${safe}" is not allowed`);
  return safe;
}

function membersOf(object: unknown, key: string | number): Members {
  if (object === null || object === undefined) throw new TypeError(`Cannot access "${key}" of ${object}`);
  return Object(object);
}

const hasMember = (object: unknown, name: string): object is Members =>
  typeof object === 'object' && object !== null && name in object;

function lookUp(name: string, context: BindingContext, element: Node | undefined): unknown {
  if (hasMember(context.$data, name)) return context.$data[name];
  if (name in context) return context[name];
  if (name === '$element') return element;
  throw new ReferenceError(`"${name}" is not defined`);
}

/** Compiles an expression into a function that evaluates it in any context. */
export function compile(expression: Expression): Evaluator {
  switch (expression.kind) {
    case 'literal': {
      const { value } = expression;
      return () => value;
    }
    case 'name': {
      const name = String(checkedKey(expression.name));
      return (context, element) => lookUp(name, context, element);
    }
    case 'member':
      return compileMember(expression);
    case 'call':
      return compileCall(expression);
    case 'unary': {
      const operand = compile(expression.operand);
      const operate = unary[expression.operator];
      return (context, element) => operate(operand(context, element));
    }
    case 'binary':
      return compileBinary(expression);
    case 'condition': {
      const test = compile(expression.test);
      const whenTrue = compile(expression.whenTrue);
      const whenFalse = compile(expression.whenFalse);
      return (context, element) => (test(context, element) ? whenTrue(context, element) : whenFalse(context, element));
    }
    case 'array': {
      const items = expression.items.map(compile);
      return (context, element) => items.map((item) => item(context, element));
    }
    case 'object': {
      const properties = expression.properties.map(({ key, value }) => [checkedKey(key), compile(value)] as const);
      return (context, element) => {
        const result: Members = {};
        for (const [key, value] of properties) result[key] = value(context, element);
        return result;
      };
    }
  }
}

/** Reads a member of an object that is already evaluated. */
type Access = (object: unknown, context: BindingContext, element?: Node) => unknown;

const isMissing = (value: unknown) => value === null || value === undefined;

function compileAccess({ key, isOptional }: ExpressionOf<'member'>): Access {
  if (key.kind === 'literal') {
    const name = checkedKey(key.value);
    return (object) => (isOptional && isMissing(object) ? undefined : membersOf(object, name)[name]);
  }
  const evaluateKey = compile(key);
  return (object, context, element) => {
    if (isOptional && isMissing(object)) return undefined;
    const name = checkedKey(evaluateKey(context, element));
    return membersOf(object, name)[name];
  };
}

function compileMember(expression: ExpressionOf<'member'>): Evaluator {
  const object = compile(expression.object);
  const access = compileAccess(expression);
  return (context, element) => access(object(context, element), context, element);
}

function compileCall({ callee, parameters, isOptional }: ExpressionOf<'call'>): Evaluator {
  const values = parameters.map(compile);
  const isMethod = callee.kind === 'member';
  const receiver: Evaluator = isMethod ? compile(callee.object) : (context) => context.$data;
  const access: Access = isMethod ? compileAccess(callee) : ignoreObject(compile(callee));
  return (context, element) => {
    const object = receiver(context, element);
    const called = access(object, context, element);
    if (isOptional && isMissing(called)) return undefined;
    if (typeof called !== 'function') throw new TypeError(`${nameOf(callee)} is not a function`);
    return Reflect.apply(
      called,
      object,
      values.map((value) => value(context, element)),
    );
  };
}

const ignoreObject =
  (evaluator: Evaluator): Access =>
  (_, context, element) =>
    evaluator(context, element);

/** Returns the name of the called function for an error message. */
function nameOf(expression: Expression): string {
  if (expression.kind === 'name') return `"${expression.name}"`;
  return expression.kind === 'member' && expression.key.kind === 'literal' ? `"${expression.key.value}"` : 'The result';
}

function compileBinary({ operator, left: first, right: second }: ExpressionOf<'binary'>): Evaluator {
  const left = compile(first);
  const right = compile(second);
  switch (operator) {
    case '&&':
      return (context, element) => left(context, element) && right(context, element);
    case '||':
      return (context, element) => left(context, element) || right(context, element);
    case '??':
      return (context, element) => left(context, element) ?? right(context, element);
    default: {
      const operate = binary[operator];
      return (context, element) => operate(left(context, element), right(context, element));
    }
  }
}

/** Returns a function that assigns a value to a name in `$data` or to a member. Undefined for other expressions. */
export function compileWriter(expression: Expression): Writer | undefined {
  if (expression.kind === 'name') {
    const name = checkedKey(expression.name);
    return (context, value) => {
      membersOf(context.$data, name)[name] = value;
    };
  }
  if (expression.kind !== 'member') return undefined;
  const object = compile(expression.object);
  const key = compile(expression.key);
  return (context, value, element) => {
    const owner = object(context, element);
    const name = checkedKey(key(context, element));
    membersOf(owner, name)[name] = value;
  };
}
