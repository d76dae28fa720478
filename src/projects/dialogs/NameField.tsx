import { DialogRow, dialogInput } from '../../common/widgets/DialogFrame.tsx';
import { InputField } from '../../common/widgets/InputField.tsx';
import { selectAll } from '../../common/widgets/selectAll.ts';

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
