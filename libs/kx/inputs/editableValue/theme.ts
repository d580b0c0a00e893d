import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import type { EditableValueOptions } from './editableValueOptions.ts';

const labelEdges = ['inside', 'none', 'provided'] as const;

export function getLabelEdgeOfTheme(): EditableValueOptions['labelEdge'] {
  return labelEdges.find((edge) => edge === readTheme('labelEdge'));
}

/** Whether `userAssistanceDensity` decides how assistance is shown, and not `displayOptions`. */
export function usesDensityOfTheme(): boolean {
  return readTheme('useUserAssistanceOptionDefault') === 'use';
}

/** Whether a read-only text is shown as text, and not in its field. */
export function usesReadonlyElementOfTheme(): boolean {
  return readTheme('readonlyElem') === 'div';
}

function readTheme(member: string): unknown {
  return ThemeUtils.parseJSONFromFontFamily('kx-form-control-option-defaults')?.[member];
}
