export type RequestHeaders = Readonly<Record<string, string>>;

/** Merges headers by lowercase name. Later ones replace earlier ones, regardless of case. */
export function joinHeaders(...all: readonly (RequestHeaders | undefined)[]): Record<string, string> {
  const joined: Record<string, string> = {};
  for (const [name, value] of all.flatMap((headers) => Object.entries(headers ?? {})))
    joined[name.toLowerCase()] = value;
  return joined;
}
