import { type Answer, kernel } from '../../session/hub/kernel.ts';
import { changeDocument } from '../changeDocument.ts';
import type { Variable } from './Variable.ts';
import { VariableCommands } from './VariableCommands.ts';
import { variableManager } from './variableManager.ts';

const { createVariable, deleteVariable } = VariableCommands;

/** The names of variables that hold an expression which the user has typed for a single value. */
const expressionName = /expression(\d+)/;

/**
 * The variables that the user has made by typing expressions. They are recorded when the panel is confirmed or the sketch
 * takes the value, and deleted when the next command begins without that.
 */
class CacheVariableManager {
  cacheVariableList: readonly Variable[] = [];

  /**
   * Has the kernel keep an expression, and gives the name of the variable that stands for it. Each has its own, which never
   * changes: an undo leads back to it, and other values may have it too.
   */
  express(wanted: Pick<Variable, 'expression' | 'systemValue' | 'variableType' | 'variableUnit'>): string {
    const variableName = `expression${this.getNewExpressionIndex()}`;
    const made = { ...wanted, variableName, variableValue: wanted.systemValue, variableDescription: '' };
    this.cacheVariableList = [...this.cacheVariableList, made];
    const answered = variableManager.promise(made);
    changeDocument(createVariable(made), () => undefined).then(answered);
    return variableName;
  }

  private getNewExpressionIndex(): number {
    const numbers = variableManager.variableList.map(({ variableName }) =>
      Number(expressionName.exec(variableName)?.[1] ?? -1),
    );
    return Math.max(-1, ...numbers) + 1;
  }

  /**
   * For a change that needs the values typed so far: the next command no longer undoes them. Call the result with what has
   * become of the change. It records the variables, or undoes them after a refusal.
   */
  takeTyped(): (outcome: Answer['outcome']) => void {
    const { cacheVariableList } = this;
    this.reset();
    return outcome => {
      if (outcome === 'accepted') record(cacheVariableList);
      if (outcome === 'refused') undo(cacheVariableList);
    };
  }

  saveCacheVariable(): void {
    this.takeTyped()('accepted');
  }

  deleteCacheVariable(): void {
    this.takeTyped()('refused');
  }

  /** Forgets it all and changes nothing. */
  reset(): void {
    this.cacheVariableList = [];
  }
}

function record(made: readonly Variable[]): void {
  for (const variable of made)
    kernel.record({
      OperationType: 'CreateVariable',
      OperationTarget: `${variable.variableName} = ${variable.expression}`,
      Commands: createVariable(variable),
    });
}

function undo(made: readonly Variable[]): void {
  // The kernel may have refused to make it, which the user has read.
  const isThere = ({ variableName }: Variable) => variableManager.getVariableByFullName(variableName);
  for (const variable of made.filter(isThere)) changeDocument(deleteVariable(variable), () => undefined);
}

/** The variable of that name, if it was made for an expression that the user has typed. */
export function heldExpression(name = ''): Variable | undefined {
  return expressionName.test(name) ? variableManager.getVariableByFullName(name) : undefined;
}

export const cacheVariableManager = new CacheVariableManager();
