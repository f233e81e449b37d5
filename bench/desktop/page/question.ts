import { onMessage, post } from './connection.ts';
import type { Question } from './messages.ts';

const style = `
  dialog { box-sizing: border-box; width: min(460px, 90vw); padding: 20px; border: 1px solid #3a3f4d;
    border-radius: 10px; background: #1b1e27; color: #e6e8ee; font: 14px/1.5 system-ui; }
  dialog::backdrop { background: #0009; }
  h1 { margin: 0 0 8px; font-size: 16px; }
  p { margin: 0 0 12px; white-space: pre-wrap; overflow-wrap: anywhere; }
  p.detail { color: #9aa0b0; }
  p.fault { color: #ff9d8a; }
  textarea, input:not([type]) { box-sizing: border-box; width: 100%; margin-bottom: 12px; padding: 8px; resize: vertical;
    border: 1px solid #3a3f4d; border-radius: 6px; background: #101218; color: inherit; font: inherit; }
  label { display: block; margin-bottom: 12px; }
  footer { display: flex; justify-content: flex-end; gap: 8px; }
  button { padding: 6px 16px; border: 0; border-radius: 6px; background: #343a49; color: inherit; font: inherit; }
  button.default { background: #3d6be0; color: #fff; }
  :focus-visible { outline: 2px solid #8fb0ff; outline-offset: 1px; }`;

export const host = document.createElement('bench-question');
const root = host.attachShadow({ mode: 'open' });
const sheet = new CSSStyleSheet();
sheet.replaceSync(style);
root.adoptedStyleSheets = [sheet];

function element<Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  properties: object,
  parent: ParentNode,
): HTMLElementTagNameMap[Name] {
  const created = document.createElement(name);
  parent.append(Object.assign(created, properties));
  return created;
}

function pathField({ value, isMultiple }: NonNullable<Question['path']>, parent: ParentNode) {
  const look = { value, spellcheck: false, autofocus: true };
  return isMultiple
    ? element('textarea', { ...look, rows: 4, placeholder: 'Paths, one a line' }, parent)
    : element('input', { ...look, placeholder: 'Path' }, parent);
}

function checkbox({ label, isChecked }: NonNullable<Question['checkbox']>, parent: ParentNode) {
  const line = element('label', {}, parent);
  const box = element('input', { type: 'checkbox', checked: isChecked }, line);
  line.append(` ${label}`);
  return box;
}

function show({ title, message, detail, fault, buttons, defaultButton, ...question }: Question): void {
  const dialog = element('dialog', {}, root);
  const form = element('form', {}, dialog);
  if (title) element('h1', { textContent: title }, form);
  if (message) element('p', { textContent: message }, form);
  if (detail) element('p', { textContent: detail, className: 'detail' }, form);
  const field = question.path && pathField(question.path, form);
  const box = question.checkbox && checkbox(question.checkbox, form);
  if (fault) element('p', { textContent: fault, className: 'fault' }, form);
  const footer = element('footer', {}, form);
  const choices = buttons.map((label, index) => {
    const isDefault = index === defaultButton;
    const look = {
      textContent: label,
      className: isDefault ? 'default' : '',
      autofocus: isDefault && !field,
    };
    return element('button', look, footer);
  });

  // The program takes the dialog away once it accepts the answer.
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    const button = choices.indexOf(event.submitter as HTMLButtonElement);
    const paths = field?.value.split('\n').filter(Boolean);
    post('answer', { button, paths, isChecked: box?.checked });
  });
  dialog.addEventListener('cancel', (event) => {
    event.preventDefault();
    post('answer', {});
  });
  dialog.showModal();
}

onMessage('question', (question) => {
  root.replaceChildren();
  if (!question) return host.remove();
  document.documentElement.append(host);
  show(question);
});
