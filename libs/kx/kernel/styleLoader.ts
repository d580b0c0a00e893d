type Pattern = string | RegExp;

interface StyleOptions {
  /** Only these are loaded: names that begin so, or one pattern. An empty list leaves nothing out. */
  readonly include?: readonly string[] | Pattern;
  readonly exclude?: readonly string[] | Pattern;
}

/** What a module loader hands to its plug-ins. */
interface LoaderRequire {
  toUrl(path: string): string;
}

interface Loaded {
  (value: unknown): void;
  error(error: Error): void;
}

export function makeRegExp(pattern: Pattern | null | undefined): RegExp | undefined {
  return pattern ? new RegExp(pattern) : undefined;
}

const isList = (given: readonly string[] | Pattern | undefined): given is readonly string[] => Array.isArray(given);

/** Undefined where there is nothing to match. */
function matches(name: string, given: readonly string[] | Pattern | undefined): boolean | undefined {
  if (!isList(given)) return makeRegExp(given)?.test(name);
  return given.length > 0 ? given.some((prefix) => name.startsWith(prefix)) : undefined;
}

export function isExcluded(name: string, { include, exclude }: StyleOptions): boolean {
  return matches(name, include) === false || matches(name, exclude) === true;
}

export function normalize(name: string, normalizeName: (name: string) => string): string {
  return normalizeName(name.replace(/\.css$/, ''));
}

/** Puts a style sheet into the page, unless the loader's configuration leaves it out. */
export function load(
  name: string,
  require: LoaderRequire,
  loaded: Loaded,
  configuration?: { readonly kxcss?: StyleOptions },
): void {
  const file = `${name}.css`;
  if (isExcluded(file, configuration?.kxcss ?? {})) {
    loaded(name);
    return;
  }
  const link = document.createElement('link');
  link.rel = 'stylesheet';
  link.href = require.toUrl(file);
  link.addEventListener('load', () => loaded(name));
  link.addEventListener('error', () => loaded.error(new Error(`The style sheet ${link.href} could not be loaded`)));
  document.head.append(link);
}
