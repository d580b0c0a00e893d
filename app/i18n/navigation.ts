/** Why the user stays where they are. */
export const navigation = {
  navigation: {
    unbuilt: 'This page is not there yet.',
    unloaded: 'This page could not be loaded. Check your connection, then try again.',
  },
};
