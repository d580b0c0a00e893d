export { ChildMutationObserver } from '../elements/childMutationObserver.ts';
