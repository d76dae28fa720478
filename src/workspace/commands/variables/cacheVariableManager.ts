import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { type Answer, kernel } from '../../session/hub/kernel.ts';
import { changeDocument } from '../changeDocument.ts';
import type { Variable } from './Variable.ts';
import { VariableCommands } from './VariableCommands.ts';
import { variableManager } from './variableManager.ts';

const { createVariable, editVariable, deleteVariable } = VariableCommands;

/** The names of variables that hold an expression which the user has typed for a single value. */
const expressionName = /expression(\d+)/;

/**
 * What the user has done to the variables by typing expressions. It is recorded when the panel is confirmed or the sketch
 * takes the value. It is undone when the next command begins without that.
 */
class CacheVariableManager {
  /** Made by the panel. */
  cacheVariableList: Variable[] = [];
  /** Changed by the panel: as they were before. */
  oldInfoList: Variable[] = [];

  /**
   * Has the kernel keep an expression, and gives the name of the variable that stands for it from now on: the one that has
   * held the value's expression so far, or a new one.
   */
  express(
    wanted: Pick<Variable, 'expression' | 'systemValue' | 'variableType' | 'variableUnit'>,
    held?: Variable,
  ): string {
    const variableName = held?.variableName ?? `expression${this.getNewExpressionIndex()}`;
    const made = { ...wanted, variableName, variableValue: wanted.systemValue, variableDescription: '' };
    const isNamed = (other: Variable) => other.variableName === variableName;
    if (!held || this.cacheVariableList.some(isNamed))
      this.cacheVariableList = [...this.cacheVariableList.filter(other => !isNamed(other)), made];
    else if (!this.oldInfoList.some(isNamed)) this.oldInfoList.push(held);
    const answered = variableManager.promise(made);
    changeDocument(held ? editVariable(made) : createVariable(made), () => undefined).then(answered);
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
    const { cacheVariableList, oldInfoList } = this;
    this.reset();
    return outcome => {
      if (outcome === 'accepted') record(cacheVariableList, oldInfoList);
      if (outcome === 'refused') undo(cacheVariableList, oldInfoList);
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
    this.oldInfoList = [];
  }
}

function record(made: readonly Variable[], changed: readonly Variable[]): void {
  const step = (OperationType: string, OperationTarget: string, Commands: readonly KernelCommand[]) =>
    kernel.record({ OperationType, OperationTarget, Commands });
  for (const variable of made)
    step('CreateVariable', `${variable.variableName} = ${variable.expression}`, createVariable(variable));
  for (const old of changed) {
    const now = variableManager.getVariableByFullName(old.variableName);
    if (now && now.expression !== old.expression)
      step('AssignVariable', `new expression : ${now.expression}; `, editVariable(now));
  }
}

function undo(made: readonly Variable[], changed: readonly Variable[]): void {
  const step = (commands: readonly KernelCommand[]) => changeDocument(commands, () => undefined);
  // The kernel may have refused to make it, which the user has read.
  const isThere = ({ variableName }: Variable) => variableManager.getVariableByFullName(variableName);
  for (const variable of made.filter(isThere)) step(deleteVariable(variable));
  for (const { variableName, expression, variableValue } of changed)
    step(editVariable({ variableName, expression, variableValue: Number(variableValue).toFixed(3) }));
}

/** The variable of that name, if it was made for an expression that the user has typed. */
export function heldExpression(name = ''): Variable | undefined {
  return expressionName.test(name) ? variableManager.getVariableByFullName(name) : undefined;
}

export const cacheVariableManager = new CacheVariableManager();
