type Pattern = string | RegExp;

interface StyleOptions {
  /**
   * Loads only style sheets whose names begin with one of these prefixes, or match this pattern. An empty list excludes
   * nothing.
   */
  readonly include?: readonly string[] | Pattern;
  readonly exclude?: readonly string[] | Pattern;
}

/** Passed to plug-ins by a module loader. */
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

const isList = (patterns: readonly string[] | Pattern | undefined): patterns is readonly string[] =>
  Array.isArray(patterns);

/** Undefined if there are no patterns to match. */
function matches(name: string, patterns: readonly string[] | Pattern | undefined): boolean | undefined {
  if (!isList(patterns)) return makeRegExp(patterns)?.test(name);
  return patterns.length > 0 ? patterns.some((prefix) => name.startsWith(prefix)) : undefined;
}

export function isExcluded(name: string, { include, exclude }: StyleOptions): boolean {
  return matches(name, include) === false || matches(name, exclude) === true;
}

export function normalize(name: string, normalizeName: (name: string) => string): string {
  return normalizeName(name.replace(/\.css$/, ''));
}

/** Adds a style sheet to the page, unless the loader's configuration excludes it. */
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
  link.addEventListener('error', () => loaded.error(new Error(`Failed to load the style sheet ${link.href}`)));
  document.head.append(link);
}
