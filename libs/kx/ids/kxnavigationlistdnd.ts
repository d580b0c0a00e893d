export { NavigationListDndContext } from '../navigationlist/dnd/navigationListDndContext.ts';
