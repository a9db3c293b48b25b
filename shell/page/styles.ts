/** Everything here is drawn in the window's page but isn't part of it, so it brings the look of menus along. */
export const overlayStyles = `
:host {
  all: initial !important;
  position: fixed !important;
  inset: 0 !important;
  z-index: 2147483647 !important;
  width: auto !important;
  height: auto !important;
  overflow: visible !important;
  pointer-events: none !important;
  color-scheme: light dark !important;
}
.view {
  position: absolute;
  overflow: hidden;
  pointer-events: auto;
  touch-action: none;
}
.view[hidden] { display: none }
canvas { display: block; pointer-events: none }
textarea {
  position: absolute;
  width: 1px;
  height: 1em;
  padding: 0;
  border: 0;
  opacity: 0;
  resize: none;
  pointer-events: none;
}
.menu, ::picker(select) {
  margin: 0;
  padding: 5px;
  border: 0;
  border-radius: 10px;
  background: light-dark(#fdfcf9, #31312e);
  color: light-dark(#262521, #eeece4);
  box-shadow:
    0 0 0 1px light-dark(#d3cfc1, #42413c),
    0 8px 24px light-dark(rgba(70, 60, 35, .14), rgba(0, 0, 0, .38));
}
.menu {
  position: fixed;
  inset: auto;
  min-width: 168px;
  overflow: visible;
  font: 13px/20px Commissioner, system-ui, sans-serif;
  pointer-events: auto;
  user-select: none;
  cursor: default;
}
[role=menuitem], option { padding: 4px 10px; border-radius: 6px }
[role=menuitem].current, option:is(:hover, :focus) {
  background: light-dark(rgba(74, 54, 26, .1), rgba(238, 236, 228, .11));
}
[role=menuitem][aria-disabled] { opacity: .42 }
[role=separator] { height: 1px; margin: 5px 10px; background: light-dark(#dad6ca, #373733) }
.dialog {
  position: fixed;
  inset: auto;
  box-sizing: border-box;
  width: max-content;
  max-width: 400px;
  margin: 0;
  padding: 20px;
  border: 0;
  border-radius: 14px;
  translate: -50%;
  background: light-dark(#fdfcf9, #31312e);
  color: light-dark(#262521, #eeece4);
  box-shadow:
    0 0 0 1px light-dark(#d3cfc1, #42413c),
    0 24px 64px light-dark(rgba(70, 60, 35, .24), rgba(0, 0, 0, .52));
  font: 13px/20px Commissioner, system-ui, sans-serif;
  pointer-events: auto;
}
.dialog small { display: block; margin-bottom: 6px; color: light-dark(#6b675c, #a5a297); font-size: 12px }
.dialog p { max-height: 200px; margin: 0 0 16px; overflow-y: auto; white-space: pre-wrap; overflow-wrap: anywhere }
.dialog button {
  height: 28px;
  margin-right: 8px;
  padding: 0 11px;
  border: 1px solid light-dark(#c2bdae, #504f49);
  border-radius: 6px;
  background: light-dark(#f8f7f2, #292927);
  color: inherit;
  font: inherit;
  font-weight: 500;
}
.dialog button:hover { border-color: light-dark(#827e71, #85827a) }
.dialog button:focus-visible { outline: 2px solid light-dark(#762c64, #e2b3d6); outline-offset: 2px }
.picker {
  position: absolute;
  box-sizing: border-box;
  margin: 0;
  padding: 0;
  border: 0;
  outline: 0;
  opacity: 0;
  pointer-events: none;
}
select, ::picker(select) { appearance: base-select }
::picker(select) {
  margin: 3px 0;
  max-height: 320px;
  pointer-events: auto;
  font-family: Commissioner, system-ui, sans-serif;
}
optgroup { padding: 4px 10px 0; color: light-dark(#66635a, #a09d91); font-weight: 400 }
optgroup option { margin: 0 -10px }
option { min-height: 0; outline: 0; color: light-dark(#262521, #eeece4) }
option:disabled { opacity: .42 }
option:checked { color: light-dark(#762c64, #e2b3d6) }
`
