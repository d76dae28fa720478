// The form in which the service sends model messages. It stands alone because the cipher reads it
// and the model data reader, which needs the cipher's result, sets it.
export const DataModeType = { JSON: 0, FlatBuffer: 1 } as const;
export type DataModeType = (typeof DataModeType)[keyof typeof DataModeType];

export let dataMode: DataModeType = DataModeType.FlatBuffer;

export function setDataMode(mode: DataModeType): void {
  dataMode = mode;
}
