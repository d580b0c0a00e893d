/*
 * Registers the default options that depend on the theme, the surrounding containers and the kind
 * of element. Importing the module is enough to register them. The same completion of display
 * options serves both these defaults and an object that the application sets later, so a partial
 * object still ends up with all three entries.
 */
import { createDynamicPropertyGetter, setDefaultOptions } from '../../widget/defaultOptions.ts';
import type { DisplayOptions, EditableValueOptions } from './editableValueOptions.ts';
import { getLabelEdgeOfTheme, usesDensityOfTheme } from './theme.ts';

const allInline: DisplayOptions = { messages: 'inline', converterHint: 'inline', validatorHint: 'inline' };
const withNoteWindow: DisplayOptions = {
  messages: 'inline',
  converterHint: ['placeholder', 'notewindow'],
  validatorHint: 'notewindow',
};

/** Table cells have no room for messages below the edited value. */
const isInCell = (containers: readonly string[]) => containers.includes('kxDataGrid') || containers.includes('kxTable');

/** Adds defaults for the display options that the application hasn't set. */
export function completeDisplayOptions(displayOptions: DisplayOptions): DisplayOptions {
  // Later entries win, one key at a time. In a table cell without the theme's density, `messages`
  // becomes ['notewindow'] while `converterHint` stays ['placeholder', 'notewindow'].
  return { ...(usesDensityOfTheme() ? allInline : withNoteWindow), ...displayOptions };
}

type Defaults = { readonly [Name in keyof EditableValueOptions]?: unknown };

const defaults: Defaults = {
  displayOptions: createDynamicPropertyGetter(({ containers, isCustomElement }) => ({
    ...completeDisplayOptions(!usesDensityOfTheme() && isInCell(containers) ? { messages: ['notewindow'] } : {}),
    [isCustomElement ? 'helpInstruction' : 'title']: ['notewindow'],
  })),
  help: createDynamicPropertyGetter(({ isCustomElement }) =>
    isCustomElement ? { instruction: '' } : { definition: null, source: null },
  ),
  labelEdge: createDynamicPropertyGetter(({ isCustomElement }) =>
    isCustomElement ? getLabelEdgeOfTheme() : undefined,
  ),
  userAssistanceDensity: createDynamicPropertyGetter(({ containers }) => (isInCell(containers) ? 'compact' : 'reflow')),
};

setDefaultOptions({ editableValue: defaults });
