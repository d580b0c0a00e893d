/** The places that the app has whatever the application definition says. Their labels are keys of the app's texts. */
export const staticFeatures = () => ({
  features: [
    { id: 'home', labelId: 'home.HOME_LABEL', showOnNavigator: true },
    { id: 'aroundMe', labelId: 'labels.aroundMe', showOnNavigator: false },
    { id: 'settings', labelId: 'settings.SETTINGS', showOnNavigator: true },
  ],
});
