import { topic } from './translate.ts';

/** Texts about the definition and settings that the company has published for the app. */
export const say = topic({
  companySetup: {
    UNUSABLE:
      'The app can’t read your company’s latest setup, so it’s using an earlier or standard one. Tell your administrator.',
  },
});
