/** Syntax tree of an expression. */
export type Expression =
  | { readonly kind: 'literal'; readonly value: unknown }
  | { readonly kind: 'name'; readonly name: string }
  | { readonly kind: 'member'; readonly object: Expression; readonly key: Expression; readonly isOptional: boolean }
  | {
      readonly kind: 'call';
      readonly callee: Expression;
      readonly parameters: readonly Expression[];
      /**
       * Also true for a call behind an earlier `?.` in its chain: in `a?.b()`, both the member
       * access and the call are optional.
       */
      readonly isOptional: boolean;
    }
  | { readonly kind: 'unary'; readonly operator: UnaryOperator; readonly operand: Expression }
  | {
      readonly kind: 'binary';
      readonly operator: BinaryOperator;
      readonly left: Expression;
      readonly right: Expression;
    }
  | {
      readonly kind: 'condition';
      readonly test: Expression;
      readonly whenTrue: Expression;
      readonly whenFalse: Expression;
    }
  | { readonly kind: 'array'; readonly items: readonly Expression[] }
  | { readonly kind: 'object'; readonly properties: readonly PropertyExpression[] };

export interface PropertyExpression {
  /**
   * Plain text, never a computed key. The parser turns a number into its string, so `{1: a}` has
   * the key `"1"`.
   */
  readonly key: string;
  readonly value: Expression;
}

/**
 * The parser assigns entries of its own operator list to this type, so an operator added only
 * there doesn't compile.
 */
export type UnaryOperator = '!' | '-' | '+' | 'typeof';

/** Precedence of each operator. Higher numbers bind more tightly. */
export const binaryOperators = {
  '??': 1,
  '||': 1,
  '&&': 2,
  '==': 3,
  '!=': 3,
  '===': 3,
  '!==': 3,
  '<': 4,
  '>': 4,
  '<=': 4,
  '>=': 4,
  in: 4,
  '+': 5,
  '-': 5,
  '*': 6,
  '/': 6,
  '%': 6,
} as const;

/**
 * Follows the keys of the table. A new operator there needs a precedence above 0, because the
 * parser starts at 0 and takes only higher ones, and the tokenizer has to recognize its text.
 */
export type BinaryOperator = keyof typeof binaryOperators;
