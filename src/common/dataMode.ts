// The form in which the service sends model messages. It has a file of its own because the model data reader sets it
// and the cipher reads it, but the reader already needs the cipher.
export const DataModeType = { JSON: 0, FlatBuffer: 1 } as const;
export type DataModeType = (typeof DataModeType)[keyof typeof DataModeType];

export let dataMode: DataModeType = DataModeType.FlatBuffer;

export function setDataMode(mode: DataModeType): void {
  dataMode = mode;
}
