export interface ExpressionInfo {
  /** Undefined if the text is a plain value. */
  readonly expr?: string;
  /** True if the element's own changes aren't written to the view model. */
  readonly downstreamOnly: boolean;
}

const noText: ExpressionInfo = { downstreamOnly: false };
const plainText: ExpressionInfo = { downstreamOnly: true };

/** Finds the expression in "{{two.way}}" or "[[one.way]]". Other text is a plain value. */
export function getExpressionInfo(value: string | null | undefined): ExpressionInfo {
  if (!value) return noText;
  const text = value.trim();
  const twoWay = text.startsWith('{{') && text.endsWith('}}');
  const oneWay = text.startsWith('[[') && text.endsWith(']]');
  const expr = twoWay || oneWay ? text.slice(2, -2).trim() : '';
  return expr ? { expr, downstreamOnly: oneWay } : plainText;
}

/**
 * Whether the text is an expression. Faster than `getExpressionInfo`, because the first character rules out most texts.
 */
export function isExpression(value: string | null | undefined): boolean {
  return !!value && /^\s*[[{]/.test(value) && getExpressionInfo(value).expr !== undefined;
}
