import { colorOfName } from './colorNames.ts';
import { leadingCall } from './cssValues.ts';

/** Returns the token if it's a "#" color, and black for any other word. */
function parseHexColor(token: string | undefined): string | undefined {
  if (!token) return undefined;
  return /^#[\da-f]+$/i.test(token) ? token : '#000000';
}

/**
 * Appends the color at the start of a text to `colors`, and returns the rest of the text. If the text doesn't start
 * with a complete color, returns it trimmed.
 */
function parseLeadingColor(text: string, colors: string[]): string {
  const rest = text.trim();
  const call = leadingCall(rest);
  const token = call ?? /^[^\s(]*(?![^\s])/.exec(rest)?.[0];
  const color = call ?? (token ? (colorOfName(token) ?? parseHexColor(token)) : undefined);
  if (!token || !color) return rest;
  colors.push(color);
  return rest.slice(token.length);
}

export const CSSColorUtils = { parseLeadingColor, parseHexColor } as const;
