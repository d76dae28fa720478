import type { FocusEvent } from 'react';
import { DialogRow, dialogInput } from '../../common/widgets/DialogFrame.tsx';
import { InputField } from '../../common/widgets/InputField.tsx';

type Props = { title: string; value: string; change: (name: string) => void };

/** A name that the dialog proposes or that the item has. What the user types takes its place. */
export function NameField({ title, value, change }: Props) {
  return (
    <DialogRow name={title}>
      <InputField
        name=""
        label={title}
        defaultValue={value}
        getInput={change}
        onFocus={selectAll}
        wrapStyle={dialogInput}
      />
    </DialogRow>
  );
}

/** A tap sets the caret after the field has got the focus, which would undo a selection made at once. */
function selectAll({ currentTarget: field }: FocusEvent<HTMLInputElement>): void {
  setTimeout(() => field.setSelectionRange(0, field.value.length));
}
