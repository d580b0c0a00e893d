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

/** Has the texts of the library, as the elements that are made of it do. */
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

/** Makes what fills a place in the workbench with a component, and returns what takes it out again. */
export const shower =
  (sample: ComponentType) =>
  (host: HTMLElement): (() => void) => {
    render(<Stage sample={sample} />, host);
    return () => render(null, host);
  };
