import { topic } from './translate.ts';

/** Reasons why a screen can't be opened. */
export const say = topic({
  navigation: {
    unbuilt: 'This page isn’t available yet.',
    unloaded: 'Couldn’t load this page. Check your connection and try again.',
    OUTDATED_TITLE: 'A new version is available',
    OUTDATED: 'You need it to open this page. You’ll have to sign in again after the update.',
    LOAD: 'Update now',
    LATER: 'Not now',
    DAMAGED_TITLE: 'Couldn’t load this page',
    DAMAGED:
      'Reload the app to download the page again. You’ll have to sign in again. If this keeps happening, contact your administrator.',
    RELOAD: 'Reload',
  },
});
