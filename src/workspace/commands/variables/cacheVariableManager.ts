import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { kernel } from '../../session/hub/kernel.ts';
import { changeDocument } from '../changeDocument.ts';
import type { Variable } from './Variable.ts';
import { VariableCommands } from './VariableCommands.ts';
import { variableManager } from './variableManager.ts';

const { createVariable, editVariable, deleteVariable } = VariableCommands;

/**
 * What an open panel has done to the variables. When the panel is confirmed that is recorded; when the next command
 * begins without, it is undone.
 */
class CacheVariableManager {
  /** Made by the panel. */
  cacheVariableList: Variable[] = [];
  /** Changed by the panel: as they were before. */
  oldInfoList: Variable[] = [];

  saveCacheVariable(): void {
    const record = (OperationType: string, OperationTarget: string, Commands: readonly KernelCommand[]) =>
      kernel.record({ OperationType, OperationTarget, Commands });
    for (const made of this.cacheVariableList)
      record('CreateVariable', `${made.variableName} = ${made.expression}`, createVariable(made));
    for (const old of this.oldInfoList) {
      const now = variableManager.getVariableByFullName(old.variableName);
      if (now && now.expression !== old.expression)
        record('AssignVariable', `new expression : ${now.expression}; `, editVariable(now));
    }
    this.reset();
  }

  deleteCacheVariable(): void {
    const undo = (commands: readonly KernelCommand[]) => changeDocument(commands, () => undefined);
    for (const made of this.cacheVariableList) undo(deleteVariable(made));
    for (const { variableName, expression, variableValue } of this.oldInfoList)
      undo(editVariable({ variableName, expression, variableValue: Number(variableValue).toFixed(3) }));
    this.reset();
  }

  /** Forgets it all and changes nothing. */
  reset(): void {
    this.cacheVariableList = [];
    this.oldInfoList = [];
  }
}

export const cacheVariableManager = new CacheVariableManager();
