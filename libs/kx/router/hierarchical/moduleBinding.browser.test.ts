/*
 * Takes the root router and the kxModule binding through a series of navigations, with views and
 * view models from a table in memory. The form's view model decides through the variable mayLeave
 * whether the router may go on, and records when it's disconnected. The text on the page and
 * hasChanged show whether a step took place.
 */
import { bindNodes } from 'kxs/kxbinding';
import 'kxs/kxmodule';
import { ModuleElementUtils } from 'kxs/kxmodule-element-utils';
import { Router } from 'kxs/kxrouter';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, onTestFinished } from 'vitest';

const page = useTestPage();

it('a view shows the state of a router, and its view model can refuse to leave', async () => {
  const address = location.href;
  onTestFinished(() => history.replaceState(null, '', address));
  // For each disconnected view model, whether it got the router.
  const hadParentRouter: unknown[] = [];
  // The methods read mayLeave and router, which are declared further down. That works because they
  // run only after both have been set.
  class Form {
    constructor(readonly params: { readonly kxRouter: { readonly parentRouter: Router } }) {}
    readonly canExit = () => mayLeave;
    readonly disconnected = () => hadParentRouter.push(this.params.kxRouter.parentRouter === router);
  }
  let mayLeave = false;
  const files: Readonly<Record<string, unknown>> = {
    'views/form.html': '<p>Form</p>',
    'viewModels/form': Form,
    'views/list.html': '<p>List</p>',
    'viewModels/list': {},
  };
  const removeLoader = ModuleElementUtils.moduleLoader.provide(async (path) => files[path]);
  const router = Router.rootInstance;
  router.configure({ form: { isDefault: true }, list: {} });
  await router.go();
  page.host.innerHTML = '<div data-bind="kxModule: router.moduleConfig"></div>';
  const unbind = bindNodes(page.host, { $data: { router } });
  await page.settle();
  // The elements are evaluated in order, so the text is read before the router tries to leave the
  // form.
  expect([page.host.textContent, (await router.go('list')).hasChanged]).toEqual(['Form', false]);
  mayLeave = true;
  await router.go('list');
  await page.settle();
  expect([page.host.textContent, hadParentRouter]).toEqual(['List', [true]]);
  await router.go('form');
  await page.settle();
  unbind();
  expect(page.host.textContent).toBe('');
  // The view is removed, so its view model can't refuse any more.
  mayLeave = false;
  expect((await router.go('list')).hasChanged).toBe(true);
  // The root router is a shared instance, so it mustn't keep the states of this test.
  router.dispose();
  removeLoader();
});
