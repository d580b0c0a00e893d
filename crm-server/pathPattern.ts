import { decode } from './paths.ts';

export type PathParams = Readonly<Record<string, string>>;

/**
 * Returns a function that matches paths with a pattern such as "/records/:type/*". This function returns the decoded
 * named segments, or undefined if a path doesn't match.
 */
export function compilePath(pattern: string): (path: string) => PathParams | undefined {
  const source = pattern
    .replace(/[.+?^${}()|[\]\\]/g, '\\$&')
    .replace(/:(\w+)/g, '(?<$1>[^/]+)')
    .replace(/\*$/, '.*');
  const expression = new RegExp(`^${source}$`);
  return (path) => {
    const match = expression.exec(path);
    if (!match) return undefined;
    const params: Record<string, string> = {};
    for (const [name, segment] of Object.entries(match.groups ?? {})) {
      const value = decode(segment);
      if (value === undefined) return undefined;
      params[name] = value;
    }
    return params;
  };
}

/** Returns a function that matches requests like "PATCH /records/:type/:key", with "*" for any method. */
export function compileRequestPattern(pattern: string): (method: string, path: string) => boolean {
  const [expectedMethod, path = ''] = pattern.split(' ', 2);
  const match = compilePath(path);
  return (method, requestPath) =>
    (expectedMethod === '*' || expectedMethod === method) && match(requestPath) !== undefined;
}

const rankOf = (pattern: string) =>
  pattern.replace(/[^/]+/g, (segment) => (segment === '*' ? '2' : segment.startsWith(':') ? '1' : '0'));

/** Sorts paths with a literal segment before those with a named one, and "*" last. */
export function comparePaths(one: string, other: string): number {
  const [rank, otherRank] = [rankOf(one), rankOf(other)];
  return rank < otherRank ? -1 : rank > otherRank ? 1 : 0;
}
