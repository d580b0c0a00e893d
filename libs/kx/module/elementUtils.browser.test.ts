/*
 * Checks how configs and view models are created from names, paths and loading functions, with an
 * in-memory table in place of real files. The table and the functions return content both directly
 * and wrapped in a `default` export, so both forms are covered for views and for view models.
 */
import { ModuleElementUtils } from 'kxs/kxmodule-element-utils';
import { expect, it } from 'vitest';

class Home {
  constructor(readonly params: unknown) {}
}

const view = '<h1>Home</h1>';
const files: Readonly<Record<string, unknown>> = { 'views/home.html': view, 'viewModels/home': { default: Home } };

async function load(path: string): Promise<unknown> {
  if (path in files) return files[path];
  throw new Error(`There is no ${path}`);
}

it.each([
  ['by name', { name: 'home', require: load }],
  ['by functions that load them', { viewPath: async () => ({ default: view }), viewModelPath: async () => Home }],
])('loads a view and its view model %s', async (_, options) => {
  const config = await ModuleElementUtils.createConfig({ ...options, params: 7 });
  const [node] = config?.view ?? [];
  expect([node instanceof Element && node.outerHTML, config?.viewModel]).toEqual([view, new Home(7)]);
});

it('uses the loader of the app, and passes on its errors', async () => {
  const removeLoader = ModuleElementUtils.moduleLoader.provide(load);
  expect(await ModuleElementUtils.createConfig({ name: 'home' })).not.toBeNull();
  await expect(ModuleElementUtils.createConfig({ name: 'away' })).rejects.toThrow('There is no views/away.html');
  // Without a name or a view path the result is null, and the loader isn't asked.
  expect(await ModuleElementUtils.createConfig({})).toBeNull();
  // The hook is shared, so the loader must not stay in place after this test.
  removeLoader();
});

it('passes the parameters to a view model that is an object, unless `initialize` is "never"', async () => {
  const receivedParams: unknown[] = [];
  const shared = { initialize: (params: unknown) => receivedParams.push(params) };
  const options = { viewModelPath: async () => shared, params: 7 };
  expect(await ModuleElementUtils.createViewModel(options)).toBe(shared);
  await ModuleElementUtils.createViewModel({ ...options, initialize: 'never' });
  // The single 7 comes from the first call. The second one returns the object without calling its
  // `initialize`.
  expect(receivedParams).toEqual([7]);
});
