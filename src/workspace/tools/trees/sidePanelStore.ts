// What may be selected in the lists beside the model. The rules are not called yet: a command that takes only some
// kinds sets a rule when it begins, and gives the call that clears it to `runningCommand.whileRunning`.

/** An entity's type, the text of a feature or mate, "Part" or "Assembly" for an instance. */
export type RowType = string | number;
/** Null allows all, or rejects none. */
type Types = readonly RowType[] | null;

const everything = { allowType: null as Types, rejectType: null as Types };

class SidePanelStore {
  /** Mates go by the rule for features. */
  state = { entitySelectType: everything, featureSelectType: everything, instanceSelectType: everything };

  setEntitySelectType(allowType: Types, rejectType: Types = null): void {
    this.state.entitySelectType = { allowType, rejectType };
  }
  setFeatureSelectType(allowType: Types, rejectType: Types = null): void {
    this.state.featureSelectType = { allowType, rejectType };
  }
  setInstanceSelectType(allowType: Types, rejectType: Types = null): void {
    this.state.instanceSelectType = { allowType, rejectType };
  }

  clearEntitySelectType(): void {
    this.state.entitySelectType = everything;
  }
  clearFeatureSelectType(): void {
    this.state.featureSelectType = everything;
  }
  clearInstanceSelectType(): void {
    this.state.instanceSelectType = everything;
  }
}

export const sidePanelStore = new SidePanelStore();

export const checkSelectType = (
  { type = '' }: { readonly type?: RowType },
  { allowType, rejectType }: typeof everything,
): boolean => (!allowType || allowType.includes(type)) && !rejectType?.includes(type);
