/**
 * Whether a text fits a pattern in which "%" stands for any text and "_" for one character, whatever the case. Goes back
 * to the last "%" alone, so that no pattern takes long.
 */
export function isLike(text: string, pattern: string): boolean {
  const [given, wanted] = [[...text.toLowerCase()], [...pattern.toLowerCase()]];
  let at = 0;
  let next = 0;
  let retry: { readonly next: number; readonly at: number } | undefined;
  while (at < given.length) {
    if (wanted[next] === '%') {
      next++;
      retry = { next, at };
    } else if (wanted[next] === '_' || wanted[next] === given[at]) {
      next++;
      at++;
    } else if (retry) {
      retry = { next: retry.next, at: retry.at + 1 };
      ({ next, at } = retry);
    } else {
      return false;
    }
  }
  return wanted.slice(next).every((character) => character === '%');
}
