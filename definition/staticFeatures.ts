/**
 * The places that the app has whatever the application definition says, for code that asks for them. The menu does not: see
 * `app/userAccess/navigatorItems.ts`. Their labels are keys of the app's texts.
 */
export const staticFeatures = () => ({
  features: [
    { id: 'home', labelId: 'home.HOME_LABEL', showOnNavigator: true },
    { id: 'aroundMe', labelId: 'labels.aroundMe', showOnNavigator: false },
    { id: 'settings', labelId: 'settings.SETTINGS', showOnNavigator: true },
  ],
});
