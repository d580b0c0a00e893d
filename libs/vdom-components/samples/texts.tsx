/*
 * Lists the texts of the library with their keys, in the language selected above them. A new
 * selection runs the effect, which loads the texts, and the former ones stay in view until then.
 */
import { useEffect, useState } from 'preact/hooks';
import { bundleLocales, type ComponentTexts, loadComponentTexts } from '../translationBundle/index.ts';
import { createSample } from './show.tsx';

/**
 * Every text is called with this whole set, whichever values it uses.
 */
const sampleValues = { MAX_LENGTH: '40', CHARACTER_COUNT: '3', TOTAL_SIZE: '25', VALUE_COUNT: '4', COUNT: '99' };
const languageNames = new Intl.DisplayNames('en', { type: 'language' });
const locales = [...bundleLocales].toSorted();
const isRightToLeft = (locale: string) => /^(ar|he)$/.test(locale);

/** Shows all texts of this library in a selected language. */
function Texts() {
  const [locale, setLocale] = useState('de');
  const [texts, setTexts] = useState<ComponentTexts>();
  useEffect(() => {
    // Each run of the effect has its own flag. If the user selects another language before the
    // texts arrive, the cleanup clears the flag, so a late result can't replace newer texts.
    let isCurrent = true;
    void loadComponentTexts(locale).then((loaded) => isCurrent && setTexts(loaded));
    return () => {
      isCurrent = false;
    };
  }, [locale]);
  return (
    <>
      <label class="vkm-field">
        <span class="vkm-field-label">Language</span>
        <select class="vkm-field-value" value={locale} onChange={({ currentTarget }) => setLocale(currentTarget.value)}>
          {locales.map((tag) => (
            <option key={tag} value={tag}>
              {languageNames.of(tag)} ({tag})
            </option>
          ))}
        </select>
        <span class="vkm-icon" aria-hidden="true">
          caret_down
        </span>
      </label>
      <dl class="kx-sample-texts" lang={locale} dir={isRightToLeft(locale) ? 'rtl' : 'ltr'}>
        {Object.entries(texts ?? {}).map(([key, getText]) => (
          <div key={key}>
            <dt lang="en">{key}</dt>
            <dd>{getText(sampleValues)}</dd>
          </div>
        ))}
      </dl>
    </>
  );
}

export const showTexts = createSample(Texts);
