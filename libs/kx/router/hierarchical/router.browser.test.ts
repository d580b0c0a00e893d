/*
 * Checks navigation, addresses, titles, bookmarks and module configurations of the routers against
 * the real location, history and document of a browser page. The tests share the single root
 * router, so each one configures it, navigates, and leaves it to be disposed afterwards. Disposing
 * also ends the page's navigation, which makes the defaults writable again. Several tests dispose
 * and configure again halfway to imitate a reload, where the address is what remains.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Logger } from '../../ids/kxlogger.ts';
import { Router, type RouterUrlAdapter, type TransitionResult } from '../../ids/kxrouter.ts';

const originalAddress = location.href;
const root = Router.rootInstance;
const results: TransitionResult[] = [];

beforeEach(() => {
  history.replaceState(null, '', '/shop/?from=mail#top');
  // Has to precede the first navigation, which remembers the title as the one to extend and to
  // restore.
  document.title = 'Corvane';
  results.length = 0;
  // Added anew for each test, because disposing the root router removes all listeners. After a
  // dispose within a test, no more results arrive here.
  Router.transitionedToState.add((result) => results.push(result));
});

afterEach(() => {
  root.dispose();
  vi.restoreAllMocks();
  history.replaceState(null, '', originalAddress);
});

/** Configures accounts with tabs, and orders with a number and a line. */
function configureShop(adapter: RouterUrlAdapter = new Router.urlPathAdapter()) {
  // Both setters throw once a navigation has started, so a test can call this again only after
  // disposing the root router.
  Router.defaults.urlAdapter = adapter;
  // The setter cuts the text at the first "?" or "#", which leaves "/shop".
  Router.defaults.baseUrl = '/shop?x';
  root.configure({ home: { isDefault: true }, accounts: { label: 'Accounts' }, 'order/{number}/{line}': {} });
  const tabs = root.createChildRouter('tabs', 'accounts');
  tabs.configure({ all: { isDefault: true, label: 'All' }, near: { title: () => 'Close by' } });
  return tabs;
}

const createQueryAdapter = () => new Router.urlParamAdapter();
const getAddress = () => `${location.pathname}${location.search}`;
const goBack = async () => {
  // Going back is asynchronous, so the count is taken first. A refused navigation also dispatches
  // a result, so the wait ends in that case too.
  const count = results.length;
  history.back();
  await expect.poll(() => results.length).toBeGreaterThan(count);
};

describe('the address', () => {
  // In the last row each segment is escaped on its own: "4/2" becomes "4~12", that is "4", "~1"
  // and "2", and "a~b" becomes "a~0b". The default tab "all" is shown but left out of the address.
  it.each([
    ['home', '/shop/?from=mail', ['home', undefined]],
    ['accounts', '/shop/accounts?from=mail', ['accounts', 'all']],
    ['/accounts/near', '/shop/accounts/near?from=mail', ['accounts', 'near']],
    [['order', '4/2', 'a~b'], '/shop/order/4~12/a~0b?from=mail', ['order', undefined]],
  ])('of %s is %s, and restores the same states', async (target, expected, states) => {
    const tabs = configureShop();
    await root.go(target);
    expect([getAddress(), location.hash]).toEqual([expected, '#top']);
    expect([root.stateId.value, tabs.stateId.value]).toEqual(states);
    // Copied now, since disposing clears the current state.
    const parameters = { ...root.currentState.value?.parameters };
    root.dispose();
    // The old tabs router was disposed with its parent and no longer belongs to it, so a new one
    // is needed.
    const newTabs = configureShop();
    await Router.sync();
    expect([root.stateId.value, newTabs.stateId.value]).toEqual(states);
    expect(root.currentState.value?.parameters).toEqual(parameters);
  });

  it('can be a query with a parameter for each router', async () => {
    const tabs = configureShop(createQueryAdapter());
    await root.go('/accounts/near');
    expect(getAddress()).toBe('/shop/?root=accounts&tabs=near');
    await tabs.go('all');
    expect(getAddress()).toBe('/shop/?root=accounts');
    await root.go(['order', 'ä&b']);
    // Adds a parameter without a value, which parsing has to tolerate.
    history.replaceState(null, '', `${getAddress()}&other`);
    await Router.sync();
    expect(root.currentState.value?.parameters).toEqual({ number: 'ä&b', line: null });
  });

  it('causes no error when it is malformed', async () => {
    configureShop(createQueryAdapter());
    // An incomplete UTF-8 sequence, on which decodeURIComponent throws.
    history.replaceState(null, '', '/shop/?root=%E0%A4');
    await Router.sync();
    expect(root.currentState.value).toBeUndefined();
    await root.go('home');
    expect(root.stateId.value).toBe('home');
  });

  it('never leads to another host', async () => {
    configureShop();
    // A path with a leading "/" is taken as absolute. Splitting it at "/" and dropping the first
    // part leaves "" and "other.test", so the root router is asked for the state "".
    await expect(root.go('//other.test')).rejects.toThrow('State id "" does not exist on router "root".');
    // The failed navigation has already locked the base URL.
    Router.rootInstance.dispose();
    Router.defaults.baseUrl = '//other.test/x';
    root.configure((id) => ({ value: id }));
    await root.go('any');
    expect(location.href).toBe(`${new URL(originalAddress).origin}/x/any?from=mail#top`);
  });
});

describe('navigation', () => {
  it('can be refused by the old state, the new state, or the view model', async () => {
    // The callbacks read this object when they are called, so changing it alters the answers
    // without a new configuration.
    const answers = { exit: false, enter: true, model: true };
    root.configure({
      a: { isDefault: true, canExit: () => answers.exit },
      b: { canEnter: async () => answers.enter },
    });
    await root.go();
    expect((await root.go('b')).hasChanged).toBe(false);
    Object.assign(answers, { exit: true, enter: false });
    expect((await root.go('b')).hasChanged).toBe(false);
    answers.enter = true;
    // Once the view model has its own canExit, that one is asked instead of the state's.
    root.moduleConfig.lifecycleListener.attached({ viewModel: { canExit: () => answers.model } });
    answers.model = false;
    expect((await root.go('b')).hasChanged).toBe(false);
    answers.model = true;
    expect(await root.go('b')).toMatchObject({ hasChanged: true, oldState: { id: 'a' }, newState: { id: 'b' } });
  });

  it('only reaches the last of several targets', async () => {
    const entered: string[] = [];
    const state = (id: string) => ({ enter: () => entered.push(id) });
    root.configure({ a: state('a'), b: state('b'), c: state('c') });
    // The first request starts at once but pauses while asking whether the old state may be left.
    // By then "b" has cancelled "a", and "c" has cancelled "b", so neither gets as far as
    // entering.
    const all = await Promise.all(['a', 'b', 'c'].map((id) => root.go(id)));
    expect(all.map(({ hasChanged }) => hasChanged)).toEqual([false, false, true]);
    expect(entered).toEqual(['c']);
  });

  it('fails for an unknown state, along with all queued requests, and then works again', async () => {
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    configureShop();
    // The second request is chained to the promise of the first, so it rejects with the same error
    // without running. The failure empties the queue, and the next request starts a new chain.
    const [first, second] = [root.go('nowhere'), root.go('home')];
    await expect(first).rejects.toThrow('Invalid path "/nowhere". State id "nowhere" does not exist on router "root".');
    await expect(second).rejects.toThrow('nowhere');
    expect(error).toHaveBeenCalledWith('Error when executing transition: %o', expect.any(Error));
    expect((await root.go('home')).hasChanged).toBe(true);
    expect(() => root.createChildRouter(' tabs ')).toThrow('Invalid router name "tabs", it already exists.');
    expect(() => root.createChildRouter('more', 'accounts')).toThrow('parent state id "accounts"');
    expect(() => {
      Router.defaults.baseUrl = '/';
    }).toThrow('Incorrect operation. Cannot change base URL after calling sync() or go().');
  });

  it('waits for a router that is still to be created, unless the user goes elsewhere first', async () => {
    root.configure({ home: {}, accounts: {} });
    const createLateRouter = () => root.createChildRouter('late', 'accounts').configure({ one: {}, two: {} });
    // No router exists yet for "two", so the whole path is kept for the next sync.
    await root.go('/accounts/two');
    const late = createLateRouter();
    await Router.sync();
    expect([late.stateId.value, location.pathname]).toEqual(['two', '/accounts/two']);
    // Frees the state "accounts", which can have only one child router.
    late.dispose();
    await root.go('/accounts/one');
    // Navigating to another path discards the one that was kept, so the later sync reads the
    // address instead.
    await root.go('home');
    createLateRouter();
    await Router.sync();
    expect(root.stateId.value).toBe('home');
  });

  it('sets the direction when going back, and changes neither states nor address if a state refuses', async () => {
    const tabs = configureShop(createQueryAdapter());
    await root.go('home');
    await root.go(['order', '1']);
    // The root's history is then just "home". Since that is its last entry, the direction becomes
    // "back" and the entry is removed.
    await goBack();
    expect([root.stateId.value, root.direction]).toEqual(['home', 'back']);
    await root.go('accounts');
    expect(root.direction).toBeUndefined();
    await tabs.go('near');
    const near = tabs.currentState.value;
    // Going back asks the child router of the root's current state, here tabs, so the refusal has
    // to come from its state.
    if (near) near.canExit = () => false;
    const before = location.href;
    await goBack();
    expect([root.stateId.value, tabs.stateId.value]).toEqual(['accounts', 'near']);
    // The browser had already moved to the earlier entry. The refusal pushes the address of the
    // current states again before the result is dispatched.
    expect(location.href).toBe(before);
  });
});

it('sets the document title to the innermost title, or appends the labels of the states', async () => {
  const tabs = configureShop();
  await root.go('accounts');
  expect(document.title).toBe('Corvane | Accounts | All');
  await tabs.go('near');
  expect(document.title).toBe('Close by');
  root.dispose();
  expect(document.title).toBe('Corvane');
});

describe('a bookmark', () => {
  it('restores small values after a reload, together with the address', async () => {
    const tabs = configureShop();
    await root.go('accounts');
    root.store({ scroll: 100, text: '50 % + 1&2' });
    // Each call writes the data of all routers in the current chain, so the root's value stays in
    // the address.
    tabs.store('x');
    root.dispose();
    const newTabs = configureShop();
    await Router.sync();
    expect([root.retrieve(), newTabs.retrieve()]).toEqual([{ scroll: 100, text: '50 % + 1&2' }, 'x']);
    root.store(undefined);
    newTabs.store(undefined);
    expect(getAddress()).toBe('/shop/accounts?from=mail');
  });

  it('is limited to 1,024 characters, and a longer one changes nothing', async () => {
    configureShop();
    await root.go('home');
    root.store('kept');
    const before = getAddress();
    // 7919 and 20,000 have no common factor, so the 900 characters are all different: the offsets
    // begin with 0, 7919, 15838 and 3757. Without repetition, compression gains little.
    const incompressible = Array.from({ length: 900 }, (_, index) =>
      String.fromCharCode(0x4e00 + ((index * 7919) % 20_000)),
    );
    expect(() => root.store(incompressible.join(''))).toThrow('Size of bookmarkable data is too big.');
    expect([getAddress(), root.retrieve()]).toEqual([before, 'kept']);
    expect((await root.go('accounts')).hasChanged).toBe(true);
  });

  it('leaves the states unchanged when it is damaged', async () => {
    vi.spyOn(Logger, 'error').mockImplementation(() => {});
    configureShop();
    await root.go('accounts');
    for (const broken of ['2abc', '0%7B', '1???', '']) {
      // Names a state other than the current one, so entering it despite the damaged data would be
      // noticed.
      history.replaceState(null, '', `/shop/home?kx_Router=${broken}`);
      await expect(Router.sync()).rejects.toThrow('Error retrieving bookmarkable data. Format is invalid');
    }
    expect(root.stateId.value).toBe('accounts');
  });
});

it('passes new parameters to the module that shows a state, and replaces the module for another state', async () => {
  root.configure({ 'order/{id}': { value: 'order-page' }, home: {} });
  const config = root.observableModuleConfig;
  const onEvent = vi.fn();
  const stop = config.subscribe(({ name }) => onEvent(name));
  await root.go(['order', '1']);
  // Kept from the first order. The second order has to write to this same observable, as a module
  // already on the page would hold it.
  const { id } = config.value.params.kxRouter.parameters;
  await root.go(['order', '2']);
  expect([id?.value, root.moduleConfig.name.value]).toEqual(['2', 'order-page']);
  await root.go('home');
  // The change from order 1 to order 2 causes no event, because the module stays the same.
  expect(onEvent.mock.calls).toEqual([['order-page'], ['home']]);
  stop();
});
