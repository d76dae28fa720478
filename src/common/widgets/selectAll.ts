/** In milliseconds. By then the tap that has given a field the focus has set its caret, as it does in some browsers. */
const settling = 50;

/** For fields whose text makes way for what the user types. */
export function selectAll({ currentTarget: field }: { currentTarget: HTMLInputElement }): void {
  const { value } = field;
  field.select();
  setTimeout(() => {
    if (field.value === value && field.selectionStart === field.selectionEnd) field.select();
  }, settling);
}
