import { LiveState } from '../../../common/LiveState.ts';
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { parseVariable, type Variable } from './Variable.ts';

/** The variables of the open document, as model messages bring them. */
class VariableManager extends LiveState<{ variableList: readonly Variable[] }> {
  constructor() {
    super({ variableList: [] });
  }

  get variableList(): readonly Variable[] {
    return this.state.variableList;
  }

  getVariableByFullName(name: string): Variable | undefined {
    return this.variableList.find(({ variableName }) => variableName === name);
  }

  createVariable(data: Node<'VariableData'>): void {
    this.set({ variableList: [...this.variableList, parseVariable(data)] });
  }

  updateVariable(data: Node<'VariableData'>): void {
    const changed = parseVariable(data);
    this.replace(changed.variableName, {
      ...changed,
      variableName: ModelDataReader.getNewName(data) || changed.variableName,
      variableValue: Number(changed.variableValue).toFixed(5),
    });
  }

  deleteVariable(data: Node<'DeleteVariable'>): void {
    this.replace(ModelDataReader.getVariableName(data) ?? '');
  }

  dispose(): void {
    this.set({ variableList: [] });
  }

  private replace(name: string, ...by: readonly Variable[]): void {
    const old = this.getVariableByFullName(name);
    if (old) this.set({ variableList: this.variableList.flatMap(other => (other === old ? by : [other])) });
  }
}

export const variableManager = new VariableManager();
