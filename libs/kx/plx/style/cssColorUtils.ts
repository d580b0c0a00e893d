import { colorOfName } from './colorNames.ts';
import { leadingCall } from './cssValues.ts';

/** The token when it is a "#" colour, and black for any other word. */
function parseHexColor(token: string | undefined): string | undefined {
  if (!token) return undefined;
  return /^#[\da-f]+$/i.test(token) ? token : '#000000';
}

/**
 * Appends the colour that a text begins with to `colors`, and returns what follows it. A function that never closes is no colour:
 * then the text comes back trimmed.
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
