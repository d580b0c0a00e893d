export { type AppLayoutProvider, AppLayoutProviderHolder } from '../definition/appLayoutProviderHolder.ts';
export { reportUnusableSetup } from '../definition/hooks.ts';
export { HomePageCardsLoader } from '../definition/screens/homePageCardsLoader.ts';
