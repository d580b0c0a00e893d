import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import type { EditableValueOptions } from './editableValueOptions.ts';

const labelEdges = ['inside', 'none', 'provided'] as const;

export function getLabelEdgeOfTheme(): EditableValueOptions['labelEdge'] {
  return labelEdges.find((edge) => edge === readTheme('labelEdge'));
}

/** Whether `userAssistanceDensity` decides how assistance is shown, instead of `displayOptions`. */
export function usesDensityOfTheme(): boolean {
  return readTheme('useUserAssistanceOptionDefault') === 'use';
}

/** Whether read-only values are shown as plain text instead of in an input. */
export function usesReadonlyElementOfTheme(): boolean {
  return readTheme('readonlyElem') === 'div';
}

function readTheme(member: string): unknown {
  return ThemeUtils.parseJSONFromFontFamily('kx-form-control-option-defaults')?.[member];
}
