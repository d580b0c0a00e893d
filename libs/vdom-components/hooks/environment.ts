import { useContext } from 'preact/hooks';
import { EnvironmentContext, type Theme, type TranslationBundle, type User } from '../environment/index.ts';
import type { ComponentTexts, componentTextsId } from '../translationBundle/index.ts';

export const useTheme = (): Theme => useContext(EnvironmentContext).theme;

export const useUser = (): User => useContext(EnvironmentContext).user;

/** Returns the texts that an element declares under this id. For the texts of this library, it's `componentTextsId`. */
export function useTranslationBundle(id: typeof componentTextsId): ComponentTexts;
export function useTranslationBundle(id: string): TranslationBundle;
export function useTranslationBundle(id: string): TranslationBundle {
  const bundle = useContext(EnvironmentContext).translations?.[id];
  if (!bundle) throw new Error(`Translation bundle ${id} is not loaded.`);
  return bundle;
}
