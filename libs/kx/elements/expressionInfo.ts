export interface ExpressionInfo {
  /** Absent when the text is a value and no expression. */
  readonly expr?: string;
  /** A one-way expression: the element's own changes don't flow back. */
  readonly downstreamOnly: boolean;
}

const noText: ExpressionInfo = { downstreamOnly: false };
const plainText: ExpressionInfo = { downstreamOnly: true };

/** Distinguishes "{{two.way}}" and "[[one.way]]" from plain text. */
export function getExpressionInfo(value: string | null | undefined): ExpressionInfo {
  if (!value) return noText;
  const text = value.trim();
  const twoWay = text.startsWith('{{') && text.endsWith('}}');
  const oneWay = text.startsWith('[[') && text.endsWith(']]');
  const expr = twoWay || oneWay ? text.slice(2, -2).trim() : '';
  return expr ? { expr, downstreamOnly: oneWay } : plainText;
}

/** The same question for callers that don't need the expression; most texts are answered by their first character. */
export function isExpression(value: string | null | undefined): boolean {
  return !!value && /^\s*[[{]/.test(value) && getExpressionInfo(value).expr !== undefined;
}
