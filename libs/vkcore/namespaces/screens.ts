export { type AppLayoutProvider, AppLayoutProviderHolder } from '../definition/appLayoutProviderHolder.ts';
export { HomePageCardsLoader } from '../definition/screens/homePageCardsLoader.ts';
