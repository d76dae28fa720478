/** The entries of an action sheet from their texts; the way out is red. */
export function getActionSheetArr(texts: readonly string[]) {
  return texts.map(text => ({
    key: text,
    text: <span style={{ color: text === '取消' ? 'red' : '#3a4657', fontSize: 14 }}>{text}</span>,
  }));
}
