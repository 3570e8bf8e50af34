/** Takes the colours of the page's theme where it has them, and else its own, light or dark as the page is. */
export const styles = /* css */ `
:host {
  all: initial !important;
  color-scheme: inherit !important;

  --ink: var(--popover-foreground, light-dark(#0a0a0a, #d4d4d4));
  --paper: var(--popover, light-dark(#ffffff, #2b2b2b));
  --field: var(--background, light-dark(#ffffff, #111111));
  --quiet: color-mix(in oklab, var(--muted-foreground, light-dark(#737373, #a3a3a3)) 84%, var(--ink));
  --line: var(--border, light-dark(#e5e5e5, rgb(255 255 255 / 0.1)));
  --halo: var(--ring, light-dark(#737373, #a3a3a3));
  --fill: var(--primary, light-dark(#0a0a0a, #ededed));
  --on-fill: var(--primary-foreground, light-dark(#ffffff, #111111));
  --alarm: var(--warning, light-dark(#92400e, #fbbf24));
  --failure: var(--destructive, light-dark(#9f1239, #f87171));
  --notice: var(--info, light-dark(#1e40af, #60a5fa));
  --hover: color-mix(in oklch, var(--ink) 4%, transparent);
  --chosen: color-mix(in oklch, var(--ink) 10%, transparent);
  --edge: color-mix(in oklch, var(--ink) 10%, transparent);
  --text: var(--app-ui-text-size, 13px);
  --row: max(28px, calc(var(--text) + 10px));
  --focus: 0 0 0 3px color-mix(in oklab, var(--halo) 34%, transparent);
  --shade: light-dark(rgb(0 0 0 / 0.14), rgb(0 0 0 / 0.5));
  --deep-shade: light-dark(rgb(0 0 0 / 0.24), rgb(0 0 0 / 0.7));
}

* {
  box-sizing: border-box;
}

/* Not with \`scrollbar-width: thin\`: on Linux that brings arrows at both ends. */
::-webkit-scrollbar {
  width: 8px;
  height: 8px;
}

::-webkit-scrollbar-thumb {
  border: 2px solid transparent;
  border-radius: 4px;
  background: color-mix(in srgb, var(--halo) 40%, transparent) padding-box;
}

dialog {
  color: var(--ink);
  font: 400 var(--text) / calc(var(--text) + 7px) var(--font-sans, system-ui, sans-serif);
  user-select: none;
  cursor: default;
  outline: none;
  border: 0;
}

svg {
  flex: none;
  fill: none;
  stroke: currentColor;
  stroke-width: 2.1;
  stroke-linecap: round;
  stroke-linejoin: round;
}

@keyframes appear {
  from {
    opacity: 0;
    scale: 0.95;
  }
}

@media (prefers-reduced-motion: no-preference) {
  .menu,
  .box {
    animation: appear 100ms ease-out;
  }
}

/* --- menus: one layer over the whole page, so that a press beside them closes them ------------------------------ */

.menus {
  position: fixed;
  inset: 0;
  width: 100vw;
  height: 100vh;
  max-width: none;
  max-height: none;
  margin: 0;
  padding: 0;
  overflow: hidden;
  background: none;
}

.menus::backdrop {
  background: none;
}

.menu {
  position: absolute;
  min-width: 176px;
  max-width: min(calc(var(--text) * 28), 100vw - 16px);
  max-height: calc(100vh - 16px);
  padding: 4px;
  overflow: hidden auto;
  border-radius: 10px;
  background: color-mix(in srgb, var(--paper) 70%, transparent);
  backdrop-filter: var(--popup-glass, blur(12px) saturate(150%));
  box-shadow:
    inset 0 0 0 1px var(--edge),
    0 2px 4px rgb(0 0 0 / 0.04),
    0 8px 24px -6px var(--shade);
}

.menu.opaque {
  background: var(--paper);
  backdrop-filter: none;
}

.menu-item {
  display: flex;
  align-items: center;
  height: var(--row);
  padding: 0 8px;
  border-radius: 6px;
  white-space: nowrap;
  outline: none;
}

.menu-item > span:first-child {
  overflow: hidden;
  text-overflow: ellipsis;
}

.menu-item > :nth-child(2) {
  margin-left: auto;
  color: var(--quiet);
}

.menu-item > span:nth-child(2) {
  padding-left: 20px;
  font-size: calc(var(--text) - 1px);
}

.menu-item:focus,
.menu-item[aria-expanded='true'] {
  background: var(--chosen);
}

.menu-item[aria-disabled='true'] {
  opacity: 0.5;
}

.separator {
  height: 1px;
  margin: 4px -4px;
  background: var(--line);
}

/* --- boxes ------------------------------------------------------------------------------------------------------- */

.box {
  width: min(384px, 100vw - 32px);
  max-height: calc(100vh - 32px);
  padding: 0;
  overflow: hidden;
  border-radius: 14px;
  background: var(--paper);
  box-shadow:
    0 0 0 1px var(--edge),
    0 4px 10px rgb(0 0 0 / 0.05),
    0 24px 56px -12px var(--deep-shade);
}

.box[open] {
  display: flex;
  flex-direction: column;
}

.box::backdrop {
  background: light-dark(rgb(0 0 0 / 0.2), rgb(0 0 0 / 0.3));
}

.message {
  display: flex;
  gap: 10px;
  padding: 16px;
  overflow: auto;
  user-select: text;
  cursor: auto;
}

.message svg {
  margin-top: 3px;
}

.message > div {
  flex: 1;
  min-width: 0;
}

.message input {
  width: 100%;
  margin-top: 12px;
}

.message .warning {
  color: var(--alarm);
}

.message .error {
  color: var(--failure);
}

.message .info,
.message .question {
  color: var(--notice);
}

h1 {
  margin: 0;
  font-size: calc(var(--text) + 3px);
  font-weight: 500;
  line-height: calc(var(--text) + 9px);
  overflow-wrap: anywhere;
}

.detail {
  margin: 4px 0 0;
  color: var(--quiet);
  white-space: pre-line;
  overflow-wrap: anywhere;
}

footer {
  display: flex;
  flex-wrap: wrap;
  justify-content: flex-end;
  gap: 8px;
  flex: none;
  padding: 12px 16px;
  border-top: 1px solid color-mix(in oklch, var(--line) 60%, transparent);
  background: var(--hover);
}

button {
  height: max(32px, calc(var(--text) + 14px));
  padding: 0 12px;
  border: 1px solid var(--line);
  border-radius: 8px;
  outline: none;
  background: light-dark(var(--field), color-mix(in srgb, var(--ink) 4%, transparent));
  color: var(--ink);
  font: inherit;
  font-weight: 500;
  line-height: 1;
  white-space: nowrap;
  cursor: default;
  transition:
    background-color 100ms,
    border-color 100ms,
    box-shadow 100ms;
}

button:hover {
  background: color-mix(in oklch, var(--ink) 6%, light-dark(var(--field), transparent));
}

button.main {
  border-color: transparent;
  background: var(--fill);
  color: var(--on-fill);
}

button.main:hover {
  background: color-mix(in oklab, var(--fill) 86%, var(--paper));
}

button:disabled {
  opacity: 0.5;
}

button:focus-visible,
input:focus {
  border-color: var(--halo);
  box-shadow: var(--focus);
}

/* --- the file chooser -------------------------------------------------------------------------------------------- */

.chooser {
  width: min(640px, 100vw - 32px);
  height: min(480px, 100vh - 32px);
}

.chooser header {
  display: grid;
  grid-template-columns: minmax(0, 1fr);
  gap: 8px;
  padding: 16px 16px 8px;
}

.path {
  display: flex;
  align-items: center;
  gap: 4px;
  margin-left: -7px;
  color: var(--quiet);
}

/* A long path loses its beginning: its end says where one is. */
.path span {
  min-width: 0;
  margin-left: 4px;
  overflow: hidden;
  direction: rtl;
  white-space: nowrap;
  text-overflow: ellipsis;
}

button.icon {
  display: grid;
  place-items: center;
  width: var(--row);
  height: var(--row);
  padding: 0;
  border-color: transparent;
  background: none;
}

button.icon:hover {
  background: color-mix(in oklch, var(--ink) 7%, transparent);
}

.entries {
  flex: 1;
  min-height: 0;
  padding: 4px 8px;
  overflow: auto;
}

.entries .detail {
  padding: 16px;
  text-align: center;
}

.entry {
  display: flex;
  align-items: center;
  gap: 8px;
  height: var(--row);
  padding: 0 8px;
  border: 1px solid transparent;
  border-radius: 6px;
  outline: none;
}

.entry:hover {
  background: var(--hover);
}

.entry[aria-selected='true'] {
  background: var(--chosen);
}

.entry:focus-visible {
  border-color: var(--halo);
}

.entry svg,
.changed {
  color: var(--quiet);
}

.name {
  flex: 1;
  overflow: hidden;
  white-space: nowrap;
  text-overflow: ellipsis;
}

.changed {
  font-size: calc(var(--text) - 1px);
  font-variant-numeric: tabular-nums;
}

@media (width < 560px) {
  .changed {
    display: none;
  }
}

.problem {
  margin: 0;
  padding: 0 16px 8px;
  color: var(--failure);
}

.problem:empty {
  display: none;
}

input,
select {
  min-width: 0;
  height: max(32px, calc(var(--text) + 14px));
  padding: 0 10px;
  border: 1px solid var(--line);
  border-radius: 8px;
  outline: none;
  background: light-dark(var(--field), color-mix(in oklch, var(--ink) 3%, transparent));
  color: var(--ink);
  font: inherit;
}

input {
  flex: 1 1 calc(var(--text) * 14);
}

input::placeholder {
  color: var(--quiet);
}

.select {
  position: relative;
}

.select svg {
  position: absolute;
  right: 8px;
  top: calc(50% - 6px);
  color: var(--quiet);
  pointer-events: none;
}

select {
  appearance: none;
  max-width: 180px;
  padding-right: 26px;
}

option {
  background: var(--paper);
}

select:focus-visible {
  border-color: var(--halo);
  box-shadow: var(--focus);
}
`;
