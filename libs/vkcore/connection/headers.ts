export type RequestHeaders = Readonly<Record<string, string>>;

/** Headers by lower-case name. A later one takes the place of one before it, however they are written. */
export function joinHeaders(...all: readonly (RequestHeaders | undefined)[]): Record<string, string> {
  const joined: Record<string, string> = {};
  for (const [name, value] of all.flatMap((headers) => Object.entries(headers ?? {})))
    joined[name.toLowerCase()] = value;
  return joined;
}
