/*
 * Runs routers and their adapters against the real address and history of the browser. The first
 * test turns routes into addresses and back, and the others let a router navigate, refuse, overlap
 * and load modules. Steps back are imitated by replacing the address and then sending a popstate
 * event, since a browser also changes the address first. The tests share one address, so it's
 * reset around each of them, and routers are destroyed because they listen to the window.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CoreRouter } from '../ids/kxcorerouter.ts';
import { ModuleRouterAdapter } from '../ids/kxmodulerouteradapter.ts';
import { ObservableRouterAdapter } from '../ids/kxobservablerouteradapter.ts';
import { UrlParamAdapter } from '../ids/kxurlparamadapter.ts';
import { UrlPathAdapter } from '../ids/kxurlpathadapter.ts';
import { UrlPathParamAdapter } from '../ids/kxurlpathparamadapter.ts';
import { Deferred } from '../kernel/deferred.ts';

const originalAddress = location.href;
/**
 * Replaces the current entry and sends no popstate event, so routers don't react to this alone.
 */
const setAddress = (url: string) => history.replaceState(null, '', url);

beforeEach(() => setAddress('/app/?view=a=b'));
afterEach(() => setAddress(originalAddress));

test('URL adapters put routes in the path or the query, and parameters in path segments', () => {
  const routes = [
    { path: 'a', params: { y: '2', x: '1', z: null } },
    { path: 'b', params: {} },
  ];
  // Parameters are sorted by name, the null one is left out, and the existing query stays as it
  // is, including its second equals sign.
  expect(new UrlPathAdapter('/app').getUrlForRoutes(routes)).toBe('/app/a;x=1;y=2/b?view=a=b');
  const query = new UrlParamAdapter();
  setAddress(query.getUrlForRoutes(routes));
  // Decoded, the new value is a;x=1;y=2/b, the same text that the path adapter writes, here
  // escaped as one query parameter.
  expect(location.search).toBe('?view=a=b&kxr=a%3Bx%3D1%3By%3D2%2Fb');
  expect(query.getRoutesForUrl()).toEqual([
    { path: 'a', params: { x: '1', y: '2' } },
    { path: 'b', params: {} },
  ]);
  // The parameter _kxCoreRouter wins over kxr when an address has both.
  setAddress('/?_kxCoreRouter=list&kxr=no');
  expect(new UrlParamAdapter().getRoutesForUrl()[0]?.path).toBe('list');
  setAddress('/?q');
  const path = new UrlPathParamAdapter('/');
  const detail = { path: 'detail', params: { id: '4/2' }, pathParams: ['id'] };
  // The id gets a segment of its own because pathParams lists it. Its slash is escaped, otherwise
  // 4/2 would become two segments.
  expect(path.getUrlForRoutes([{ path: 'list' }, detail])).toBe('/list/detail/4%2F2?q');
  // Reading needs the same knowledge: the route at index 1 is followed by a segment that holds its
  // id.
  const info = { offset: 1, pathParams: ['id'] };
  expect(path.getRoutesForUrl(info, '/list/detail/4%2F2')[1]).toEqual({ path: 'detail', params: { id: '4/2' } });
});

const routes = [{ path: '', redirect: 'home' }, { path: 'home' }, { path: 'detail', detail: { module: 'card' } }];

test('the router follows the address, and restores it when a listener refuses the change', async () => {
  const router = new CoreRouter(routes, { urlAdapter: new UrlParamAdapter() });
  const adapter = new ObservableRouterAdapter(router);
  // The address names no route, so the router looks up the empty path, which redirects to home.
  expect((await router.sync()).path).toBe('home');
  adapter.path.value = 'detail';
  await expect.poll(() => adapter.path.value).toBe('detail');
  expect(location.search).toContain('kxr=detail');
  // Fails while the path is looked up, before the router asks its listeners or touches the
  // address.
  await expect(router.go({ path: '//other.test' })).rejects.toThrow('no route');
  const subscription = router.beforeStateChange.subscribe(({ accept }) => accept(Promise.resolve(false)));
  history.replaceState(null, '', '/app/?kxr=home');
  dispatchEvent(new PopStateEvent('popstate'));
  // The refused navigation writes the address of the route that is still current.
  await expect.poll(() => location.search).toContain('kxr=detail');
  expect(adapter.state.value?.path).toBe('detail');
  subscription.unsubscribe();
  const child = router.createChildRouter([{ path: 'tab' }]);
  await child.go({ path: 'tab', params: { id: 7 } });
  // A child router writes no address by itself: the top router joins the states of both levels.
  expect(decodeURIComponent(location.search)).toContain('kxr=detail/tab;id=7');
  // The parent stays on detail, so its child survives and is synced as well. The child now reads
  // its parameters from the address, which turns the number 7 into text.
  await router.sync();
  expect(child.getState()?.params).toEqual({ id: '7' });
  await router.go({ path: 'home' });
  expect(location.search).toContain('kxr=home');
  adapter.destroy();
  router.destroy();
});

test('if two steps back overlap, the second one wins, and a failed step restores the address', async () => {
  const router = new CoreRouter([...routes, { path: 'list' }], { urlAdapter: new UrlParamAdapter() });
  const stepBackTo = (path: string) => {
    setAddress(`/app/?kxr=${path}#part`);
    dispatchEvent(new PopStateEvent('popstate'));
  };
  await router.go({ path: 'list' });
  const entryCount = history.length;
  await router.go({ path: 'list' });
  // The address already matches the route, so the second navigation adds no history entry.
  expect(history.length).toBe(entryCount);
  const answers: ((mayLeave: boolean) => void)[] = [];
  // Leaves each request open until the test answers it. Requests are sent synchronously, so
  // answers[0] belongs to detail and answers[1] to home.
  router.beforeStateChange.subscribe(({ accept }) => accept(new Promise((resolve) => answers.push(resolve))));
  stepBackTo('detail');
  stepBackTo('home');
  // Accepted, but too late: home is already registered as the latest navigation, so this one
  // rejects without changing the state.
  answers[0]?.(true);
  answers[1]?.(true);
  await expect.poll(() => router.getState()?.path).toBe('home');
  expect(location.search + location.hash).toBe('?kxr=home#part');
  // The first route doesn't exist, and the listener refuses the second one.
  for (const path of ['nowhere', 'list']) {
    stepBackTo(path);
    // For nowhere no listener was asked, so answers[2] doesn't exist yet and the call is skipped.
    // For list it answers the third request.
    answers[2]?.(false);
    await expect.poll(() => location.search + location.hash).toBe('?kxr=home#part');
  }
  expect(router.getState()?.path).toBe('home');
  router.destroy();
});

test('each state shows its module, and view models can accept new parameters', async () => {
  const parametersChanged = vi.fn();
  // Serves a view for paths that end in .html and a view model for other paths, so loading a
  // module takes two calls.
  const require = vi.fn(async (path: string) => (path.endsWith('.html') ? `<p>${path}</p>` : { parametersChanged }));
  const router = new CoreRouter(routes, { urlAdapter: new UrlParamAdapter() });
  const adapter = new ModuleRouterAdapter(router, { pathKey: 'module', require });
  await router.go({ path: 'detail', params: { id: 1 } });
  const { view } = adapter.configObservable.value;
  const nodes = typeof view === 'string' || view instanceof DocumentFragment ? [] : [...view];
  expect(nodes.map(({ textContent }) => textContent)).toEqual(['views/card.html']);
  await router.go({ path: 'detail', params: { id: 2 } });
  // Still two loads after two navigations: the view model has parametersChanged, so it gets the
  // new parameters and the module stays. The first navigation didn't call it.
  expect([parametersChanged.mock.calls, require.mock.calls.length]).toEqual([[[{ id: 2 }]], 2]);
  adapter.destroy();
  router.destroy();
});

test('a module that loads after the user has gone back is not shown', async () => {
  const view = new Deferred<string>();
  const require = vi.fn(async (path: string) => {
    if (path.endsWith('.html')) return path.includes('detail') ? view.promise : '<p>Home</p>';
    return { parametersChanged: vi.fn() };
  });
  const router = new CoreRouter(routes, { urlAdapter: new UrlParamAdapter() });
  const adapter = new ModuleRouterAdapter(router, { require });
  await router.go({ path: 'home' });
  const home = adapter.configObservable.value;
  // Not awaited yet, since it can't end before its view has loaded, and the test holds that back.
  const navigation = router.go({ path: 'detail' });
  await vi.waitFor(() => expect(require).toHaveBeenCalledWith('views/detail.html'));
  await router.go({ path: 'home' });
  view.resolve('<p>Late</p>');
  // Resolves although the user has left: its check had passed earlier, and it was only waiting for
  // the module.
  await navigation;
  // Compares identity, so neither the late view nor the second visit to home may have replaced the
  // config.
  expect(adapter.configObservable.value).toBe(home);
  adapter.destroy();
  router.destroy();
});

test('a module that loads after its adapter was destroyed is not shown', async () => {
  // Replaced as soon as the promise below is created, because its executor runs synchronously.
  let finishLoading = () => {};
  const view = new Promise<string>((resolve) => {
    finishLoading = () => resolve('<p>Late</p>');
  });
  const require = vi.fn(async (path: string) => (path.endsWith('.html') ? view : {}));
  const router = new CoreRouter(routes, { urlAdapter: new UrlParamAdapter() });
  const adapter = new ModuleRouterAdapter(router, { pathKey: 'module', require });
  const before = adapter.configObservable.value;
  const navigation = router.go({ path: 'detail' });
  // Loading has to be under way before the adapter is destroyed, or there would be no late result
  // to ignore.
  await vi.waitFor(() => expect(require).toHaveBeenCalled());
  adapter.destroy();
  finishLoading();
  await navigation;
  expect(adapter.configObservable.value).toBe(before);
  router.destroy();
});
