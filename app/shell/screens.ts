import type { ModuleViewModel } from 'kxs/kxmodule';
import { Hook } from 'vkcore';
import type { ScreenParameters } from './router.ts';

type ViewModelClass = new (parameters: ScreenParameters) => object & ModuleViewModel;

export interface Screen {
  readonly view: string;
  readonly ViewModel: ViewModelClass;
}

const views = import.meta.glob<string>('../screens/*/view.html', { query: '?raw', import: 'default' });
const viewModels = import.meta.glob<ViewModelClass>('../screens/*/viewModel.ts', { import: 'default' });

/** Screens that use the view of another one. */
const sharedViews: Readonly<Record<string, string | undefined>> = {
  interactionEdit: 'edit',
  conversationMessages: 'edit',
};

/** Loads a screen from the folder with the name of its router state. Undefined if there is none. */
export const screenLoader = new Hook<(state: string) => Promise<Screen | undefined>>(async (state) => {
  const view = views[`../screens/${sharedViews[state] ?? state}/view.html`];
  const viewModel = viewModels[`../screens/${state}/viewModel.ts`];
  if (!view || !viewModel) return undefined;
  const [markup, ViewModel] = await Promise.all([view(), viewModel()]);
  return { view: markup, ViewModel };
});
