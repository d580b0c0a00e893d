/** Styles that are shared by all parts of the window. */
export const commonStyle = `
.flex {
  display: flex;
  align-items: center;
  justify-content: space-between;
}
.flex.col {
  flex-direction: column;
}
.none {
  display: none;
}
.ellipsis {
  overflow: hidden;
  text-overflow: ellipsis;
  white-space: nowrap;
}
.wrapper {
  font-size: 14px;
  line-height: 20px;
  color: var(--color-text);
}
.wrapper .icon:is(a, button) {
  flex: none;
  justify-content: center;
  inline-size: 36px;
  block-size: 36px;
  padding: 0;
  border: 0;
  border-radius: 50%;
  color: inherit;
  background: none;
  cursor: pointer;
}
.wrapper :is(a, button, [tabindex]):focus-visible {
  outline: 2px solid var(--color-links);
  outline-offset: 1px;
}
@media (pointer: coarse) {
  .wrapper .icon:is(a, button) {
    inline-size: 44px;
    block-size: 44px;
  }
}
`;
