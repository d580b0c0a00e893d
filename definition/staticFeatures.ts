/**
 * Destinations that the app has regardless of the application definition. The menu doesn't use this list: see
 * `app/userAccess/navigatorItems.ts`. The labels are keys of the app's texts.
 */
export const staticFeatures = () => ({
  features: [
    { id: 'home', labelId: 'home.HOME_LABEL', showOnNavigator: true },
    { id: 'aroundMe', labelId: 'labels.aroundMe', showOnNavigator: false },
    { id: 'settings', labelId: 'settings.SETTINGS', showOnNavigator: true },
  ],
});
