import { type ComponentType, createElement, render } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { RootEnvironmentProvider } from '../environment/index.ts';
import { useUser } from '../hooks/index.ts';
import {
  bundleLocales,
  type ComponentTexts,
  componentTextsId,
  loadComponentTexts,
  matchTranslationBundle,
} from '../translationBundle/index.ts';
import './samples.css';

/** Provides a sample with the texts of this library, as elements do for their components. */
function Stage({ sample }: { readonly sample: ComponentType }) {
  const { locale } = useUser();
  const [texts, setTexts] = useState<ComponentTexts>();
  useEffect(() => {
    void loadComponentTexts(matchTranslationBundle([locale], bundleLocales)).then(setTexts);
  }, [locale]);
  if (!texts) return null;
  return (
    <RootEnvironmentProvider environment={{ translations: { [componentTextsId]: texts } }}>
      {createElement(sample, null)}
    </RootEnvironmentProvider>
  );
}

/**
 * Creates a function that shows a component in the workbench. That function returns another one, which removes the
 * component.
 */
export const createSample =
  (sample: ComponentType) =>
  (host: HTMLElement): (() => void) => {
    render(<Stage sample={sample} />, host);
    return () => render(null, host);
  };
