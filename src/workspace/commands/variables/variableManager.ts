import { LiveState } from '../../../common/LiveState.ts';
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { parseVariable, type Variable } from './Variable.ts';

interface State {
  /** As model messages bring them. */
  known: readonly Variable[];
  /** What the user has typed, until the kernel has answered. */
  promised: readonly Variable[];
}

/** The variables of the open document. */
class VariableManager extends LiveState<State> {
  constructor() {
    super({ known: [], promised: [] });
  }

  get variableList(): readonly Variable[] {
    const { known, promised } = this.state;
    const names = promised.map(({ variableName }) => variableName);
    return [...known.filter(({ variableName }) => !names.includes(variableName)), ...promised];
  }

  /** The variable counts as the user has typed it, until the function that this returns is called. */
  promise(variable: Variable): () => void {
    const others = this.state.promised.filter(({ variableName }) => variableName !== variable.variableName);
    this.set({ promised: [...others, variable] });
    return () => this.set({ promised: this.state.promised.filter(other => other !== variable) });
  }

  getVariableByFullName(name: string): Variable | undefined {
    return this.variableList.find(({ variableName }) => variableName === name);
  }

  createVariable(data: Node<'VariableData'>): void {
    this.set({ known: [...this.state.known, parseVariable(data)] });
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
    this.set({ known: [], promised: [] });
  }

  private replace(name: string, ...by: readonly Variable[]): void {
    const { known } = this.state;
    this.set({ known: known.flatMap(other => (other.variableName === name ? by : [other])) });
  }
}

export const variableManager = new VariableManager();
