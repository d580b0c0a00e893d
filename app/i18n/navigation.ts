import { topic } from './translate.ts';

/** Reasons why a screen can't be opened. */
export const say = topic({
  navigation: {
    unbuilt: 'This page is not there yet.',
    unloaded: 'This could not be loaded. Check your connection, then try again.',
    OUTDATED_TITLE: 'There is a new version of the app',
    OUTDATED: 'What you want to open comes with the new version only. Once it is loaded, you sign in again.',
    LOAD: 'Load it now',
    LATER: 'Not now',
  },
});
